#include "intake/import_candidates.h"

#include "model/file_types.h"

#include <QFileInfo>
#include <QRegularExpression>

#include <filesystem>

namespace {

// Some systems show folders of these names as one file. What is in them was made by programs, and for programs.
bool isPackage(const QString &name)
{
    static const QRegularExpression package(
        u"\\.(app|bundle|framework|photoslibrary)$"_s, QRegularExpression::CaseInsensitiveOption);
    return name.contains(package);
}

bool holdsThumbnails(const QString &folder)
{
    // Those of a project lie beside its media, and those of pasted items beside these: "Rome/imported/Copy-…/thumbnails".
    const auto isBelowWorkspace = [&](const QString &up) { return QFileInfo(folder + up + u"/.pelora"_s).isDir(); };
    return folder.endsWith(QLatin1String("/thumbnails"))
        && (isBelowWorkspace(u"/../.."_s) || isBelowWorkspace(u"/../../../.."_s));
}

// Qt's own iterator passes over names that it can't decode without a word.
struct Walk {
    const std::filesystem::path workspace;
    const std::stop_token stop;
    const std::function<bool(const std::string &)> mayEnter;
    QList<QByteArray> files{}; // in UTF-8 they sort by code point
    QStringList misnamed{};

    void enter(const std::filesystem::path &folder)
    {
        std::error_code error;
        if (std::filesystem::equivalent(folder, workspace, error) || holdsThumbnails(QString::fromStdString(folder))
            || (mayEnter && !mayEnter(folder)))
            return;
        for (std::filesystem::directory_iterator each(folder, error); !error && each != end(each) && !stop.stop_requested();
             each.increment(error))
            see(*each);
    }

    void see(const std::filesystem::directory_entry &entry)
    {
        std::error_code error;
        const QString name = QString::fromStdString(entry.path().filename());
        if (name.startsWith(u'.') || entry.is_symlink(error))
            return;
        const bool folder = entry.is_directory(error);
        if (folder ? isPackage(name) : !entry.is_regular_file(error) || !fileType(QFileInfo(name).suffix()))
            return;
        if (name.toStdString() != entry.path().filename())
            misnamed.append(name);
        else if (folder)
            enter(entry.path());
        else
            files.append(entry.path().c_str());
    }
};

} // namespace

ImportCandidates importCandidates(const QStringList &paths, const QString &workspace, const std::stop_token &stop,
    const std::function<bool(const std::string &)> &enter)
{
    ImportCandidates found;
    for (const QString &path : paths) {
        if (!QFileInfo(path).isDir()) {
            found.files.append(path);
            continue;
        }
        Walk walk{workspace.toStdString(), stop, enter};
        walk.enter(path.toStdString());
        std::sort(walk.files.begin(), walk.files.end());
        found.files += QStringList(walk.files.begin(), walk.files.end());
        walk.misnamed.sort();
        for (const QString &name : std::as_const(walk.misnamed))
            found.failures.append(name + u": Its name can’t be read. Give it another one."_s);
    }
    return found;
}
