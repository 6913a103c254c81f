#pragma once

#include <QByteArrayView>

/// Counts the elements of a JSON array as its bytes go by, without parsing or keeping them.
class JsonArrayCounter {
public:
  void feed(QByteArrayView bytes);
  bool isArray() const { return _opening == '['; }
  int count() const { return _sawElement ? _commas + 1 : 0; }

private:
  char _opening = 0;
  int _depth = 0;
  int _commas = 0;
  bool _sawElement = false;
  bool _inText = false;
  bool _escaped = false;
};
