#include "base/files.h"

#include "base/descriptor.h"
#include "base/task.h"

#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <QTimeZone>

#include <dirent.h>
#include <fcntl.h>
#include <linux/fs.h>
#include <linux/openat2.h>
#include <openssl/evp.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <climits>
#include <filesystem>

namespace {

constexpr qint64 syncEvery = 16 << 20;
constexpr qint64 readAtOnce = 1 << 20;

// A name in an open folder.
struct Place {
    Descriptor folder;
    QByteArray name;
};

[[noreturn]] void fail(const char *deed, const QString &path)
{
    const int code = errno;
    throw FileError(u"Couldn’t %1 “%2”"_s.arg(QString::fromLatin1(deed), path), code);
}

[[noreturn]] void refuse(const QString &path)
{
    throw PeloraError(u"“%1” leads out of its folder."_s.arg(path));
}

QByteArray insidePath(const QString &relative)
{
    const auto path = normalizedPath(relative);
    if (!path)
        refuse(relative);
    return QFile::encodeName(*path);
}

int openBeneath(int folder, const QByteArray &path, int flags)
{
    open_how how{};
    how.flags = quint64(flags) | O_CLOEXEC;
    how.resolve = RESOLVE_BENEATH | RESOLVE_NO_MAGICLINKS;
    int opened = -1;
    // The system gives up with EAGAIN when folders are renamed while it follows a link.
    for (int attempt = 0; attempt < 100; ++attempt) {
        opened = int(syscall(SYS_openat2, folder, path.isEmpty() ? "." : path.constData(), &how, sizeof how));
        if (opened >= 0 || (errno != EAGAIN && errno != EINTR))
            break;
    }
    return opened;
}

QString pathOf(const Descriptor &opened)
{
    const auto link = "/proc/self/fd/" + QByteArray::number(int(opened));
    std::array<char, PATH_MAX> path; // the system tells no longer one
    const ssize_t length = readlink(link.constData(), path.data(), path.size());
    if (length < 0)
        throw FileError(u"Couldn’t find out where a folder lies"_s, errno);
    return QFile::decodeName(QByteArray(path.data(), length));
}

QString joined(const QString &folder, const QByteArray &name)
{
    return (folder.endsWith(u'/') ? folder : folder + u'/') + QFile::decodeName(name);
}

struct stat statusOf(const Descriptor &file, const QString &path)
{
    struct stat status;
    if (fstat(file, &status) != 0)
        fail("read", path);
    return status;
}

void requireRegular(const struct stat &status, const QString &path)
{
    if (!S_ISREG(status.st_mode))
        throw PeloraError(u"“%1” isn’t a regular file."_s.arg(path));
}

// Without blocking on a pipe that somebody named like a picture.
constexpr int readingFlags = O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;

Descriptor openAnywhere(const QString &path)
{
    Descriptor file(open(QFile::encodeName(path).constData(), readingFlags));
    if (!file.isOpen() && errno == ENOENT)
        throw FileError(u"“%1” is missing."_s.arg(path.section(u'/', -1)), ENOENT);
    if (!file.isOpen())
        fail("read", path);
    requireRegular(statusOf(file, path), path);
    posix_fadvise(file, 0, 0, POSIX_FADV_SEQUENTIAL);
    return file;
}

// Calls take(bytes) with one piece after the other, to the end of the file.
template<class Take>
void readToEnd(const Descriptor &file, const QString &path, const std::stop_token &stop, Take take)
{
    const auto buffer = std::make_unique_for_overwrite<char[]>(readAtOnce);
    for (;;) {
        throwIfStopped(stop);
        const ssize_t count = read(file, buffer.get(), readAtOnce);
        if (count == 0)
            return;
        if (count > 0)
            take(QByteArrayView(buffer.get(), count));
        else if (errno != EINTR)
            fail("read", path);
    }
}

class Sha256 {
public:
    Sha256() { EVP_DigestInit_ex(m_context.get(), EVP_sha256(), nullptr); }

    void add(QByteArrayView bytes) { EVP_DigestUpdate(m_context.get(), bytes.data(), size_t(bytes.size())); }

    QString result()
    {
        QByteArray digest(32, Qt::Uninitialized);
        EVP_DigestFinal_ex(m_context.get(), reinterpret_cast<unsigned char *>(digest.data()), nullptr);
        return QString::fromLatin1(digest.toHex());
    }

private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> m_context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

void syncFolder(const Descriptor &folder, const QString &path)
{
    // Some network file systems know no syncing of folders.
    if (fsync(folder) != 0 && errno != EINVAL && errno != ENOTSUP)
        fail("save", path);
}

QList<QByteArray> namesIn(Descriptor folder, const QString &path)
{
    const std::unique_ptr<DIR, int (*)(DIR *)> list(fdopendir(folder.release()), closedir);
    if (!list)
        fail("read", path);
    QList<QByteArray> names;
    for (errno = 0; const dirent *entry = readdir(list.get()); errno = 0) {
        const QByteArray name(entry->d_name);
        if (name != "." && name != "..")
            names.append(name);
    }
    if (errno != 0)
        fail("read", path);
    return names;
}

// Gives a file another name unless that is taken.
bool giveName(const Place &from, const Place &to, const QString &path)
{
    const auto taken = [&] {
        if (errno != EEXIST)
            fail("create", path);
        return false;
    };

    if (renameat2(from.folder, from.name.constData(), to.folder, to.name.constData(), RENAME_NOREPLACE) == 0)
        return true;
    if (errno != EINVAL && errno != ENOSYS && errno != ENOTSUP)
        return taken();

    // This file system can only rename over others. With a second link nothing is replaced either.
    if (linkat(from.folder, from.name.constData(), to.folder, to.name.constData(), 0) == 0) {
        if (unlinkat(from.folder, from.name.constData(), 0) == 0)
            return true;
        const int code = errno;
        // A server that dies may have removed the old name before it could say so. The new one is then all that is left.
        if (Descriptor(openat(from.folder, from.name.constData(), readingFlags)).isOpen())
            unlinkat(to.folder, to.name.constData(), 0);
        errno = code;
        fail("create", path);
    }

    // What is left is to look first, while other threads and processes of Pelora wait. Claiming the name with an empty file
    // would keep out no more, and a kill would leave that file in the way for good.
    flock(to.folder, LOCK_EX);
    const auto unlock = qScopeGuard([&] { flock(to.folder, LOCK_UN); });
    struct stat status;
    if (fstatat(to.folder, to.name.constData(), &status, AT_SYMLINK_NOFOLLOW) == 0)
        return false;
    if (errno != ENOENT || renameat(from.folder, from.name.constData(), to.folder, to.name.constData()) != 0)
        fail("create", path);
    return true;
}

// Unfinished files are hidden and carry a mark of the process that writes them. Its number alone may come again.
const QByteArray leftoverPrefix = ".pelora-new-";

QByteArray ownPrefix()
{
    static const QByteArray session = QByteArray::number(QRandomGenerator::system()->generate64(), 16);
    return leftoverPrefix + session + '-' + QByteArray::number(getpid()) + '-';
}

QByteArray unfinishedName()
{
    static std::atomic<quint64> count = 0;
    return ownPrefix() + QByteArray::number(++count);
}

} // namespace

// The system's words go behind what failed, unless that is a whole sentence.
static QString explained(const QString &what, int code)
{
    if (code == ENOSPC || code == EDQUOT)
        return u"The disk is full. Free some space and try again."_s;
    return what.endsWith(u'.') ? what : what + u": "_s + qt_error_string(code);
}

FileError::FileError(const QString &what, int code)
    : PeloraError(explained(what, code))
    , code(code)
{
}

struct NewFile::State : Place {
    State(Descriptor in, const QString &label)
    {
        folder = std::move(in);
        const QByteArray own = unfinishedName();
        file = Descriptor(openat(folder, own.constData(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
        if (!file.isOpen())
            fail("write", label);
        name = own;
    }
    ~State()
    {
        if (!name.isEmpty())
            unlinkat(folder, name.constData(), 0);
    }

    QString path() const { return joined(pathOf(folder), name); }

    void write(QByteArrayView bytes)
    {
        while (!bytes.isEmpty()) {
            const ssize_t count = ::write(file, bytes.data(), size_t(std::min<qint64>(bytes.size(), syncEvery)));
            if (count >= 0) {
                bytes = bytes.sliced(count);
                written(count);
            } else if (errno != EINTR) {
                fail("write", path());
            }
        }
    }

    void written(qint64 count)
    {
        dirty = true;
        unsynced += count;
        if (unsynced >= syncEvery)
            sync();
    }

    void sync()
    {
        if (dirty && fdatasync(file) != 0)
            fail("write", path());
        dirty = false;
        unsynced = 0;
    }

    Descriptor file;
    qint64 unsynced = 0;
    bool dirty = false;
};

NewFile::NewFile(std::unique_ptr<State> state)
    : m_state(std::move(state))
{
}

NewFile::NewFile(NewFile &&other) noexcept = default;
NewFile &NewFile::operator=(NewFile &&other) noexcept = default;
NewFile::~NewFile() = default;

QString NewFile::path() const
{
    m_state->dirty = true; // whoever asks may write
    return m_state->path();
}

void NewFile::write(QByteArrayView bytes)
{
    m_state->write(bytes);
}

void NewFile::sync()
{
    m_state->sync();
}

struct Folder::State {
    QString firstPath;
    Descriptor descriptor;

    Descriptor open(const QString &relative, int flags, const char *deed = "read") const
    {
        Descriptor opened(openBeneath(descriptor, insidePath(relative), flags));
        if (!opened.isOpen()) {
            if (errno == EXDEV)
                refuse(relative);
            fail(deed, relative);
        }
        return opened;
    }

    Place at(const QString &relative, const char *deed) const
    {
        const QByteArray path = insidePath(relative);
        if (path.isEmpty())
            refuse(relative);
        const qsizetype slash = path.lastIndexOf('/');
        return {
            open(QFile::decodeName(path.left(std::max<qsizetype>(slash, 0))), O_RDONLY | O_DIRECTORY, deed), path.mid(slash + 1)};
    }

    void unlink(const QString &relative, int flags) const
    {
        const Place place = at(relative, "remove");
        if (unlinkat(place.folder, place.name.constData(), flags) != 0 && errno != ENOENT)
            fail("remove", relative);
    }
};

Folder::Folder(const QString &path, bool create)
{
    const QByteArray name = QFile::encodeName(path);
    if (create) {
        std::error_code error;
        std::filesystem::create_directories(name.constData(), error);
        if (error)
            throw FileError(u"Couldn’t create “%1”"_s.arg(path), error.value());
    }
    Descriptor descriptor(open(name.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (!descriptor.isOpen())
        fail("open", path);
    const QString canonical = pathOf(descriptor);
    m_state = std::make_shared<const State>(State{canonical, std::move(descriptor)});
}

QString Folder::path() const
{
    // For a deleted folder the system gives a path that never was.
    struct stat status;
    return fstat(m_state->descriptor, &status) == 0 && status.st_nlink > 0 ? pathOf(m_state->descriptor) : m_state->firstPath;
}

QString Folder::firstPath() const
{
    return m_state->firstPath;
}

// The number of the descriptor stays, so this holds for every thread at once.
void Folder::become(const Folder &other) const
{
    if (dup3(other.m_state->descriptor, m_state->descriptor, O_CLOEXEC) < 0)
        fail("open", firstPath());
}

Folder Folder::remaining() const
{
    Folder folder = *this;
    // If the process can't open any more files, each operation on it fails.
    folder.m_state =
        std::make_shared<const State>(State{firstPath(), Descriptor(fcntl(m_state->descriptor, F_DUPFD_CLOEXEC, 0))});
    return folder;
}

QString Folder::absolute(const QString &relative) const
{
    // Nearly always it is there: to ask that first would take twice as long.
    if (const Descriptor opened(openBeneath(m_state->descriptor, insidePath(relative), O_PATH)); opened.isOpen())
        return pathOf(opened);
    if (exists(relative))
        return pathOf(m_state->open(relative, O_PATH));
    // The folders above a missing file may be gone with it.
    const QString path = normalizedPath(relative).value_or(QString());
    if (const QString folder = path.section(u'/', 0, -2); !folder.isEmpty() && !exists(folder))
        return absolute(folder) + u'/' + path.section(u'/', -1);
    const Place place = m_state->at(relative, "open");
    return joined(pathOf(place.folder), place.name);
}

std::optional<FileInfo> Folder::info(const QString &relative) const
{
    const auto path = normalizedPath(relative);
    if (!path)
        return std::nullopt;
    Descriptor file(openBeneath(m_state->descriptor, QFile::encodeName(*path), O_PATH | O_NOFOLLOW));
    if (!file.isOpen()) {
        if (errno == ENOENT || errno == ENOTDIR || errno == ENAMETOOLONG || errno == EXDEV || errno == ELOOP)
            return std::nullopt;
        fail("read", relative);
    }

    struct stat status = statusOf(file, relative);
    FileInfo info;
    info.link = S_ISLNK(status.st_mode);
    if (info.link) {
        file = Descriptor(openBeneath(m_state->descriptor, QFile::encodeName(*path), O_PATH));
        if (!file.isOpen())
            return info;
        status = statusOf(file, relative);
    }
    info.kind = S_ISREG(status.st_mode) ? FileInfo::Kind::File
        : S_ISDIR(status.st_mode)       ? FileInfo::Kind::Folder
                                        : FileInfo::Kind::Other;
    info.size = status.st_size;
    info.device = status.st_dev;
    info.inode = status.st_ino;
    info.modified = Date::from(
        QDateTime::fromMSecsSinceEpoch(status.st_mtim.tv_sec * 1000 + status.st_mtim.tv_nsec / 1'000'000, QTimeZone::utc()));
    return info;
}

bool Folder::isFile(const QString &relative) const
{
    const auto found = info(relative);
    return found && found->kind == FileInfo::Kind::File;
}

QStringList Folder::names(const QString &relative) const
{
    QStringList names;
    for (const QByteArray &name : namesIn(m_state->open(relative, O_RDONLY | O_DIRECTORY), relative))
        names.append(QFile::decodeName(name));
    return names;
}

QByteArray Folder::read(const QString &relative, qint64 limit) const
{
    const Descriptor file = m_state->open(relative, readingFlags);
    const struct stat status = statusOf(file, relative);
    requireRegular(status, relative);
    QByteArray contents;
    contents.reserve(std::min<qint64>(status.st_size, limit));
    readToEnd(file, relative, {}, [&](QByteArrayView bytes) {
        if (contents.size() + bytes.size() > limit) {
            errno = EFBIG;
            fail("read", relative);
        }
        contents.append(bytes);
    });
    return contents;
}

void Folder::makeFolder(const QString &relative) const
{
    const QString path = QFile::decodeName(insidePath(relative));
    for (qsizetype end = 0; end < path.size(); ++end) {
        end = path.indexOf(u'/', end);
        if (end < 0)
            end = path.size();
        const Place place = m_state->at(path.left(end), "create");
        if (mkdirat(place.folder, place.name.constData(), 0777) != 0 && errno != EEXIST)
            fail("create", relative);
    }
    m_state->open(path, O_PATH | O_DIRECTORY, "create"); // what was there may be a file
}

void Folder::write(const QString &relative, const QByteArray &bytes) const
{
    Place place = m_state->at(relative, "write");
    NewFile::State file(std::move(place.folder), relative);
    file.write(bytes);
    file.sync();
    if (renameat(file.folder, file.name.constData(), file.folder, place.name.constData()) != 0)
        fail("write", relative);
    file.name.clear();
    syncFolder(file.folder, relative);
}

NewFile Folder::newFile(const QString &folder) const
{
    const QString label = folder.isEmpty() ? path() : folder;
    return NewFile(std::make_unique<NewFile::State>(m_state->open(folder, O_RDONLY | O_DIRECTORY, "write"), label));
}

NewFile Folder::copy(const QString &source, const QString &folder, std::stop_token stop, QString *checksum) const
{
    const Descriptor from = openAnywhere(source);
    // Read first: a file that changes while it is copied is then newer than its copy.
    const timespec times[] = {{0, UTIME_OMIT}, statusOf(from, source).st_mtim};
    NewFile copy = newFile(folder);
    NewFile::State &to = *copy.m_state;
    Sha256 hash;
    if (ioctl(to.file, FICLONE, int(from)) == 0) {
        to.dirty = true;
        if (checksum)
            readToEnd(to.file, source, stop, [&](QByteArrayView bytes) { hash.add(bytes); });
    } else {
        // A large file that doesn't fit in fails now, and not when it has filled the disk.
        if (const qint64 size = statusOf(from, source).st_size;
            size > syncEvery && fallocate(to.file, FALLOC_FL_KEEP_SIZE, 0, size) != 0 && errno == ENOSPC)
            fail("write", source);
        // Wherever the system's own copying ends, with success or not, reading and writing goes on.
        while (!checksum) {
            throwIfStopped(stop);
            const ssize_t count = copy_file_range(from, nullptr, to.file, nullptr, syncEvery, 0);
            if (count <= 0)
                break;
            to.written(count);
        }
        readToEnd(from, source, stop, [&](QByteArrayView bytes) {
            if (checksum)
                hash.add(bytes);
            to.write(bytes);
        });
    }
    futimens(to.file, times);
    if (checksum)
        *checksum = hash.result();
    return copy;
}

bool Folder::place(NewFile &file, const QString &relative, Sync sync) const
{
    if (sync == Sync::Now)
        file.sync();
    if (!giveName(*file.m_state, m_state->at(relative, "create"), relative))
        return false;
    file.m_state->name.clear();
    return true;
}

QString Folder::placeNumbered(NewFile &file, const std::function<QString(int)> &name) const
{
    for (int number = 1;; ++number) {
        const QString relative = name(number);
        if (place(file, relative))
            return relative;
    }
}

bool Folder::move(const QString &from, const QString &to) const
{
    return giveName(m_state->at(from, "move"), m_state->at(to, "create"), to);
}

bool Folder::link(const QString &from, const QString &to) const
{
    const Place old = m_state->at(from, "copy");
    const Place place = m_state->at(to, "create");
    if (linkat(old.folder, old.name.constData(), place.folder, place.name.constData(), 0) == 0)
        return true;
    if (errno != EEXIST)
        fail("create", to);
    return false;
}

bool Folder::linkOver(const QString &from, const QString &to) const
{
    const Place old = m_state->at(from, "copy");
    const Place place = m_state->at(to, "create");
    const QByteArray own = unfinishedName();
    if (linkat(old.folder, old.name.constData(), place.folder, own.constData(), 0) != 0)
        return false;
    const bool done = renameat(place.folder, own.constData(), place.folder, place.name.constData()) == 0;
    unlinkat(place.folder, own.constData(), 0); // it is left where both names were the same file's already
    return done;
}

void Folder::remove(const QString &relative) const
{
    insidePath(relative);
    if (exists(relative))
        m_state->unlink(relative, 0);
}

void Folder::removeAll(const QString &relative) const
{
    if (insidePath(relative).isEmpty())
        refuse(relative);
    const auto found = info(relative);
    if (!found)
        return;
    const bool folder = !found->link && found->kind == FileInfo::Kind::Folder;
    for (const QString &name : folder ? names(relative) : QStringList())
        removeAll(relative + u'/' + name);
    m_state->unlink(relative, folder ? AT_REMOVEDIR : 0);
}

bool Folder::removeEmpty(const QString &folder) const
{
    const Place place = m_state->at(folder, "remove");
    if (unlinkat(place.folder, place.name.constData(), AT_REMOVEDIR) == 0 || errno == ENOENT)
        return true;
    if (errno != ENOTEMPTY && errno != EEXIST)
        fail("remove", folder);
    return false;
}

int Folder::writingError(const QString &folder) const
{
    try {
        const NewFile file = newFile(folder);
        return fsync(file.m_state->file) == 0 ? 0 : errno;
    } catch (const FileError &error) {
        return error.code;
    } catch (const PeloraError &) {
        return EXDEV;
    }
}

void Folder::sync(const QString &folder) const
{
    syncFolder(m_state->open(folder, O_RDONLY | O_DIRECTORY, "save"), folder);
}

void Folder::syncAll() const
{
    if (syncfs(m_state->descriptor) != 0)
        fail("save", path());
}

void Folder::removeLeftovers(const QString &folder) const
{
    const Descriptor opened = m_state->open(folder, O_RDONLY | O_DIRECTORY);
    for (const QByteArray &name : namesIn(Descriptor(openat(opened, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC)), folder)) {
        if (name.startsWith(leftoverPrefix) && !name.startsWith(ownPrefix()))
            unlinkat(opened, name.constData(), 0);
    }
}

std::optional<QString> normalizedPath(const QString &relative)
{
    if (relative.startsWith(u'/') || relative.contains(QChar::Null))
        return std::nullopt;
    QStringList parts = relative.split(u'/', Qt::SkipEmptyParts);
    parts.removeAll(u"."_s);
    if (parts.contains(u".."_s))
        return std::nullopt;
    return parts.join(u'/');
}

bool liesIn(const QString &location, const QString &folder)
{
    const auto resolved = [](const QString &path) {
        std::error_code error;
        const auto plain = std::filesystem::absolute(QFile::encodeName(path).constData(), error);
        auto found = std::filesystem::weakly_canonical(plain, error);
        if (error)
            found = plain.lexically_normal();
        return found.has_filename() ? found : found.parent_path(); // without a last "/"
    };
    const auto inner = resolved(location);
    const auto outer = resolved(folder);
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

QString placeIn(const QString &folder, const QString &file)
{
    const QFileInfo info(file);
    const QString path = info.canonicalPath() + u'/' + info.fileName();
    return path.startsWith(folder + u'/') ? path.mid(folder.size() + 1) : QString();
}

QString sha256(const QString &path, std::stop_token stop)
{
    Sha256 hash;
    readToEnd(openAnywhere(path), path, stop, [&](QByteArrayView bytes) { hash.add(bytes); });
    return hash.result();
}
