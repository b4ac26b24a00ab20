#pragma once

#include <QString>

// Which build of the application this is. Its number counts up, so that updates can be told from older builds; a build that
// somebody made for themselves has none.
QString versionText(); // "1.2.0"
QString buildNumber();
