#pragma once

#include <QString>

/// A provider's name as it is meant: "L&#x27;&Eacute;quipe &amp; Co" gives "L'Équipe & Co". What
/// only looks like an entity stays.
QString withoutEntities(QString name);
