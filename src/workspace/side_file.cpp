#include "workspace/side_file.h"

#include "base/next_signal.h"
#include "base/task.h"
#include "workspace/workspace_lease.h"

static QString previous(const QString &file)
{
    return file + u".previous"_s;
}

static bool isMissing(const Folder &workspace, const QString &file)
{
    try {
        return !workspace.exists(file);
    } catch (const PeloraError &) {
        return false; // something is there that the disk can't read
    }
}

KnownContents contentsOf(const QByteArray &text)
{
    return {qHash(text)}; // a better one takes long for a spending history of many megabytes
}

static std::function<QString(int)> namesAside(const QString &file, const QString &state)
{
    const QString name = file + u'.' + state + u' ' + QDateTime::currentDateTime().toString(u"yyyy-MM-dd HHmmss");
    return [name](int number) { return number == 1 ? name : name + u' ' + QString::number(number); };
}

void setAside(const Folder &workspace, const QString &file, const QString &state)
{
    const auto name = namesAside(file, state);
    for (int number = 1; !workspace.move(file, name(number)); ++number) { }
}

static bool decodes(const QByteArray &text, const DecodeSideFile &decode)
{
    try {
        decode(text);
        return true;
    } catch (const PeloraError &) {
        return false;
    }
}

static void keepUnknown(const Folder &workspace, const QString &file, const QByteArray &text, bool isDamaged)
{
    const auto asVersion = [stem = file.section(u'.', 0, -2), extension = file.section(u'.', -1)](
                               int number) { return stem + u".replaced-%1."_s.arg(number) + extension; };
    NewFile copy = workspace.newFile(u".pelora"_s);
    copy.write(text);
    workspace.placeNumbered(copy, isDamaged ? namesAside(file, u"damaged"_s) : asVersion);
}

static void keepPresent(const Folder &workspace, const QString &file, const DecodeSideFile &decode, KnownContents *known)
{
    QByteArray text;
    try {
        text = workspace.read(file);
    } catch (const PeloraError &) {
        // Somebody has deleted the file. Its copy is all that is left of it, and the next write would replace that.
        if (isMissing(workspace, file) && workspace.isFile(previous(file)))
            setAside(workspace, previous(file), u"kept"_s);
        return;
    }
    KnownContents present = contentsOf(text);
    if (known && known->checksum == present.checksum) {
        present.isDamaged = known->isDamaged;
    } else if (!known || !known->uncertain.contains(*present.checksum)) {
        present.isDamaged = !decodes(text, decode);
        if (known) {
            keepUnknown(workspace, file, text, present.isDamaged);
            *known = present; // or each write that fails would keep one more
        }
    }
    // The copy of an earlier write is worth more than what is damaged.
    if (!present.isDamaged && !workspace.linkOver(file, previous(file)))
        workspace.write(previous(file), text);
}

void replaceSideFile(
    const Folder &workspace, const QString &file, const QByteArray &text, const DecodeSideFile &decode, KnownContents *known)
{
    keepPresent(workspace, file, decode, known);
    const KnownContents written = contentsOf(text);
    if (known)
        known->uncertain.append(*written.checksum);
    workspace.write(file, text);
    if (known)
        *known = written;
}

SideFileOwner::SideFileOwner(const Texts &texts)
    : m_texts(texts)
    , m_file(u".pelora/"_s + texts.file)
{
    connect(&m_result, &QFutureWatcherBase::finished, this, [this] {
        if (m_writing != 0 && m_result.future().isFinished()) // flush() may have been faster
            finishWriting();
    });
}

void SideFileOwner::setPaused(bool paused)
{
    m_paused = paused;
    if (!m_paused && m_pendingWrite)
        persist();
    else
        Q_EMIT changed();
}

bool SideFileOwner::canRetrySave() const
{
    return m_workspace && !m_unreadable && !m_changedElsewhere && !m_paused && (m_pendingWrite || !m_issue.isEmpty());
}

static QString cannotOpen(const QString &subject)
{
    return u"Pelora couldn’t open your %1. Nothing has been replaced. To recover this information, open a workspace "
           "backup that contains it."_s.arg(subject);
}

void SideFileOwner::persist()
{
    ++m_change;
    m_pendingWrite = true;
    if (m_paused || m_writing != 0)
        Q_EMIT changed();
    else
        startWriting();
}

void SideFileOwner::persistAwaited()
{
    m_isAwaited = true;
    persist();
}

static void setBothAside(const Folder &workspace, const QString &file)
{
    for (const QString &name : {file, previous(file)}) {
        if (workspace.exists(name))
            setAside(workspace, name);
    }
}

void SideFileOwner::startWriting()
{
    if (m_unreadable)
        return report(cannotOpen(m_texts.subject));
    if (m_changedElsewhere)
        return report(ChangedElsewhere().message());
    if (!m_workspace)
        return report(m_texts.noWorkspace);
    m_writing = m_change;
    // Another computer may have saved something before the disk comes back.
    m_result.setFuture(onWorker([write = writer(), workspace = m_workspace->remaining(), file = m_file, anew = m_startsAnew] {
        try {
            if (anew)
                setBothAside(workspace, file);
            write(workspace, file);
            return true;
        } catch (const std::exception &error) {
            qWarning("%s wasn't saved: %s", qPrintable(file), error.what());
            return false;
        }
    }));
    Q_EMIT changed();
}

void SideFileOwner::finishWriting()
{
    const bool done = m_result.result();
    const bool newest = m_writing == m_change;
    m_writing = 0;
    if (done) {
        m_startsAnew = false;
        m_isAwaited = false;
        m_issue.clear();
        m_pendingWrite = !newest;
    }
    if (!newest && !m_paused)
        startWriting();
    else if (done)
        Q_EMIT changed();
    else
        report(u"Your %1 couldn’t be saved. Keep Pelora open so you don’t lose your latest changes. Check that your "
               "workspace folder is available and your disk has free space, then open Workspace Health and choose "
               "Try Saving Again."_s.arg(m_texts.subject));
}

QCoro::Task<> SideFileOwner::written()
{
    while (m_writing != 0)
        co_await nextSignal(this, &SideFileOwner::changed);
}

QCoro::Task<> SideFileOwner::saved()
{
    while (m_writing != 0 || (m_pendingWrite && m_paused))
        co_await nextSignal(this, &SideFileOwner::changed);
    if (m_pendingWrite)
        throw PeloraError(m_issue);
}

void SideFileOwner::flush()
{
    while (m_writing != 0) {
        m_result.waitForFinished();
        finishWriting();
    }
}

void SideFileOwner::startAnew()
{
    if (!m_unreadable)
        return;
    m_unreadable = false;
    m_startsAnew = true;
    m_issue.clear();
    persistAwaited();
}

SideFileOwner::Inspection SideFileOwner::inspection() const
{
    if (!m_issue.isEmpty())
        return [issue = m_issue](const Folder &) { return issue; };
    return [file = m_file, decode = decoder(), replaceable = canReplaceFile()](const Folder &workspace) {
        if (isMissing(workspace, file)) {
            if (replaceable)
                return u"The saved copy is missing from this workspace. Keep Pelora open and choose Try Saving Again to save "
                       "the information that is still available."_s;
            return isMissing(workspace, previous(file))
                ? QString()
                : u"This information is missing from the workspace. Open a workspace backup to recover it."_s;
        }
        try {
            decode(workspace.read(file));
            return QString();
        } catch (const PeloraError &) {
            return replaceable
                ? u"The saved copy couldn’t be opened. Keep Pelora open and choose Try Saving Again to save the information "
                  "that is still available."_s
                : u"This saved information couldn’t be opened. Open a workspace backup to recover it."_s;
        }
    };
}

void SideFileOwner::noteLoss(const QString &issue)
{
    if (!canReplaceFile())
        return;
    m_issue = issue;
    m_pendingWrite = true;
    Q_EMIT changed();
}

std::function<SideFileOwner::State(const std::optional<Folder> &, const DecodeSideFile &)> SideFileOwner::fileReader() const
{
    return [file = m_file, subject = m_texts.subject](
               const std::optional<Folder> &workspace, const DecodeSideFile &decode) -> State {
        State state{workspace};
        const auto readable = [&](const QString &name) {
            try {
                const QByteArray text = workspace->read(name);
                decode(text);
                state.known = contentsOf(text);
                return true;
            } catch (const PeloraError &) {
                return false;
            }
        };
        if (!workspace || readable(file) || isMissing(*workspace, file))
            return state;
        state.unreadable = !readable(previous(file));
        state.issue = state.unreadable
            ? cannotOpen(subject)
            : u"Pelora couldn’t open your latest %1, so it loaded an earlier saved version. Some recent changes may be "
              "missing. Review what was recovered, then open Workspace Health and choose Try Saving Again to keep the "
              "recovered version."_s.arg(subject);
        return state;
    };
}

void SideFileOwner::setState(const State &state)
{
    if (m_writing != 0)
        m_result.waitForFinished();
    m_writing = 0;
    ++m_change;
    *m_known = state.known;
    m_workspace = state.workspace;
    m_unreadable = state.unreadable;
    m_changedElsewhere = false;
    m_startsAnew = false;
    m_pendingWrite = false;
    m_issue.clear();
    if (state.issue.isEmpty())
        Q_EMIT changed();
    else
        report(state.issue);
}

void SideFileOwner::report(const QString &message)
{
    m_issue = message;
    const bool isAwaited = std::exchange(m_isAwaited, false);
    Q_EMIT changed();
    if (!isAwaited)
        Q_EMIT failed(message);
}
