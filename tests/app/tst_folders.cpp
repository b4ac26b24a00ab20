#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>

#include <gtest/gtest.h>

// The order of CMakeLists.txt: a folder of src/ may include itself and those above it.
TEST(Folders, IncludeOnlyThoseAboveThem)
{
    const QString source = QStringLiteral(SOURCE_FOLDER);
    QFile list(source + u"/CMakeLists.txt"_s);
    ASSERT_TRUE(list.open(QFile::ReadOnly));
    static const QRegularExpression declared(u"set\\(studio_folders ([a-z ]+)\\)"_s);
    const QStringList folders = declared.match(QString::fromUtf8(list.readAll())).captured(1).split(u' ');
    ASSERT_GT(folders.size(), 5);

    static const QRegularExpression include(u"^#include \"(?:([a-z]+)/)?"_s, QRegularExpression::MultilineOption);
    QDirIterator files(source + u"/src"_s, {u"*.h"_s, u"*.cpp"_s}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        ASSERT_TRUE(file.open(QFile::ReadOnly));
        const QString path = file.fileName().mid(source.size() + 5);
        const qsizetype own = folders.indexOf(path.section(u'/', 0, 0));
        EXPECT_GE(own, 0) << path.toStdString() << " lies in no known folder";
        for (auto found = include.globalMatch(QString::fromUtf8(file.readAll())); found.hasNext();) {
            const QString included = found.next().captured(1);
            const qsizetype other = folders.indexOf(included);
            EXPECT_TRUE(other >= 0 && other <= own)
                << path.toStdString() << " includes "
                << (included.isEmpty() ? "a header without its folder" : included.toStdString());
        }
    }
}
