#include "base/disk_names.h"

#include <QRegularExpression>

#include <algorithm>

// In capitals, as these disks do it: letter by letter, and the same under every locale. Some Greek letters have no capital of
// their own in Qt, but a small letter.
QString withoutCase(QString path)
{
    std::ranges::transform(path, path.begin(), [](QChar c) { return c.toLower().toUpper(); });
    return path;
}

// Asks for the path with its last Latin letter changed, which may be one of the folder's. Neither lists nor numbers of files
// tell: some of these disks list all names in small letters, others number a file anew for each way to write it.
bool ignoresCase(const Folder &folder, const QString &file)
{
    static const QRegularExpression lastLetter(u"[A-Za-z](?=[^A-Za-z]*$)"_s);
    QString other = file;
    if (const qsizetype at = file.indexOf(lastLetter); at >= 0)
        other[at] = QChar(file[at].unicode() ^ 0x20);
    return other != file && folder.exists(other);
}

QString plainName(QString name)
{
    static const QRegularExpression refused(uR"([:*?"<>|\\\x01-\x1f]|[. ]$)"_s);
    return name.replace(refused, u"-"_s);
}
