#include "media/crash_marks.h"

#include "base/error.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QSet>

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstring>
#include <memory>

namespace {

constexpr int markLength = 64; // and a line feed

// Only what a signal handler may touch.
struct Slot {
    std::atomic<int> thread{0}; // that decodes the file; 0 where the slot is free, -1 while it is filled
    char line[markLength + 1];
};
std::array<Slot, 256> slots;
int markFile = -1;
constexpr std::array crashes{SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};
std::array<struct sigaction, NSIG> earlierHandlers;

QSet<QByteArray> &refusedMarks()
{
    static QSet<QByteArray> marks;
    return marks;
}

template<class Chosen>
bool writeMarks(Chosen chosen)
{
    bool any = false;
    for (Slot &slot : slots) {
        if (!chosen(slot.thread.load()))
            continue;
        any = true;
        [[maybe_unused]] const auto written = write(markFile, slot.line, sizeof slot.line);
    }
    return any;
}

void onCrash(int signal, siginfo_t *info, void *)
{
    const int error = errno;
    const int thread = gettid();
    // A thread without a file of its own may be a decoder's helper, for whichever file; the main thread is none.
    if (!writeMarks([&](int other) { return other == thread; }) && thread != getpid())
        writeMarks([](int other) { return other > 0; });
    sigaction(signal, &earlierHandlers[std::size_t(signal)], nullptr);
    // A fault happens again on return, and then ends the process; a signal that was sent has to be sent again.
    if (info->si_code <= 0)
        raise(signal);
    errno = error;
}

// A stack that overflowed has no room for the handler.
struct HandlerStack {
    static constexpr std::size_t size = 64 << 10;
    std::unique_ptr<char[]> memory;

    HandlerStack()
    {
        stack_t current;
        if (sigaltstack(nullptr, &current) != 0 || !(current.ss_flags & SS_DISABLE))
            return;
        memory = std::make_unique<char[]>(size);
        const stack_t own{.ss_sp = memory.get(), .ss_flags = 0, .ss_size = size};
        sigaltstack(&own, nullptr);
    }
    ~HandlerStack()
    {
        const stack_t none{.ss_sp = nullptr, .ss_flags = SS_DISABLE, .ss_size = 0};
        if (memory)
            sigaltstack(&none, nullptr);
    }
};

// Made of the size and both ends, which is quick for files of any size.
QByteArray markOf(int descriptor, qint64 size)
{
    QCryptographicHash hash(QCryptographicHash::Sha256);
    hash.addData(QByteArray::number(size));
    std::array<char, 4096> part;
    for (const qint64 start : {qint64(0), std::max<qint64>(0, size - qint64(part.size()))}) {
        const ssize_t count = pread(descriptor, part.data(), part.size(), start);
        hash.addData(QByteArrayView(part.data(), std::max<ssize_t>(0, count)));
    }
    return hash.result().toHex();
}

} // namespace

void keepCrashMarks(const QString &file)
{
    QDir().mkpath(QFileInfo(file).path());
    QFile marks(file);
    if (marks.open(QIODevice::ReadOnly)) {
        for (const QByteArray &line : marks.readAll().split('\n'))
            refusedMarks().insert(line);
    }
    markFile = open(QFile::encodeName(file).constData(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    struct sigaction action = {};
    action.sa_sigaction = onCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : crashes)
        sigaction(signal, &action, &earlierHandlers[std::size_t(signal)]);
}

CrashMark::CrashMark(int descriptor, qint64 size)
{
    if (markFile < 0)
        return;
    thread_local HandlerStack stack;
    const QByteArray mark = markOf(descriptor, size);
    if (refusedMarks().contains(mark))
        throw PeloraError(u"This file was skipped because Pelora closed unexpectedly while reading it."_s);
    for (Slot &slot : slots) {
        int free = 0;
        if (!slot.thread.compare_exchange_strong(free, -1))
            continue;
        std::memcpy(slot.line, mark.constData(), std::size_t(mark.size()));
        slot.line[markLength] = '\n';
        slot.thread = gettid();
        m_thread = &slot.thread;
        return;
    }
}

CrashMark::~CrashMark()
{
    if (m_thread)
        *m_thread = 0;
}
