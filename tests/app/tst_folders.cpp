#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>

#include <gtest/gtest.h>

static const QString source = QString::fromUtf8(SOURCE_FOLDER);

// Calls `check` with the path of each C++ file, such as "src/app/main.cpp", and the path of each of our own headers in it.
template<class Check>
static void forEachInclude(const QString &folder, Check check)
{
    static const QRegularExpression include(u"^#include \"([^\"]+)\""_s, QRegularExpression::MultilineOption);
    QDirIterator files(source + u'/' + folder, {u"*.h"_s, u"*.cpp"_s}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        ASSERT_TRUE(file.open(QFile::ReadOnly));
        for (auto found = include.globalMatch(QString::fromUtf8(file.readAll())); found.hasNext();)
            check(file.fileName().mid(source.size() + 1), found.next().captured(1));
    }
}

// The order of CMakeLists.txt: a folder of src/ may include itself and those above it.
TEST(Folders, IncludeOnlyThoseAboveThem)
{
    QFile list(source + u"/CMakeLists.txt"_s);
    ASSERT_TRUE(list.open(QFile::ReadOnly));
    static const QRegularExpression declared(u"set\\(studio_folders ([a-z ]+)\\)"_s);
    const QStringList folders = declared.match(QString::fromUtf8(list.readAll())).captured(1).split(u' ');
    ASSERT_GT(folders.size(), 5);

    forEachInclude(u"src"_s, [&](const QString &file, const QString &header) {
        const qsizetype own = folders.indexOf(file.section(u'/', 1, 1));
        const qsizetype other = folders.indexOf(header.section(u'/', 0, 0));
        EXPECT_GE(own, 0) << file.toStdString() << " lies in no known folder";
        EXPECT_TRUE(other >= 0 && other <= own) << file.toStdString() << " includes " << header.toStdString();
    });
}

// A bad file ends the process that decodes it, so that must never be the application.
TEST(Folders, NobodyReachesIntoTheDecoder)
{
    for (const QString &folder : {u"src"_s, u"tests"_s, u"bench"_s}) {
        forEachInclude(folder, [](const QString &file, const QString &header) {
            const bool mayDecode = file.startsWith(u"src/media/decoder/") || file.startsWith(u"tests/media/");
            EXPECT_TRUE(mayDecode || !header.startsWith(u"media/decoder/"))
                << file.toStdString() << " includes " << header.toStdString();
        });
    }
}
