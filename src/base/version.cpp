/*
 * Returns the version and build number fixed at compile time.
 */
#include "base/version.h"

QString versionText()
{
    return QStringLiteral(PELORA_VERSION);
}

QString buildNumber()
{
    return QStringLiteral(PELORA_BUILD);
}
