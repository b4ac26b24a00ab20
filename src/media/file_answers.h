#pragma once

#include "base/task.h"

#include <QCache>
#include <QSet>

#include <condition_variable>
#include <mutex>

// Tells a file's present contents from all earlier ones. Empty if the file can't be reached.
QByteArray fileStamp(const QString &file);

// Answers about files that take long to find, each kept until its file changes. Any thread may ask.
template<class Answer>
class FileAnswers {
public:
    // Keeps what was asked for last, up to this sum of costs. Without a function for them each answer costs 1.
    explicit FileAnswers(qsizetype mostCost, qsizetype (*costOf)(const Answer &) = nullptr)
        : m_known(mostCost)
        , m_costOf(costOf)
    {
    }

    // Returns the answer that is known, or calls `find`. Who asks meanwhile waits for that, and finds it himself if it fails.
    template<class Find>
    Answer get(const QString &file, const std::stop_token &stop, Find find)
    {
        const QByteArray stamp = fileStamp(file);
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, stop, [&] { return !m_sought.contains(stamp); });
        throwIfStopped(stop);
        if (const Answer *known = m_known.object(stamp))
            return *known;
        if (stamp.isEmpty()) {
            lock.unlock();
            return find();
        }
        m_sought.insert(stamp);
        lock.unlock();
        const auto done = qScopeGuard([&] {
            if (!lock)
                lock.lock();
            m_sought.remove(stamp);
            m_changed.notify_all();
        });
        const Answer answer = find();
        lock.lock();
        m_known.insert(stamp, new Answer(answer), m_costOf ? m_costOf(answer) : 1);
        return answer;
    }

private:
    std::mutex m_mutex;
    std::condition_variable_any m_changed;
    QCache<QByteArray, Answer> m_known;
    QSet<QByteArray> m_sought;
    qsizetype (*m_costOf)(const Answer &);
};
