#pragma once

#include <QObject>

/// Keeps language, palette, text size and effects as the store has them, for as long as it lives.
class Appearance : public QObject {
public:
  Appearance();
};
