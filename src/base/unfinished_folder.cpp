/*
 * Builds a folder under a provisional name and moves it to its final one in finish(). Both steps
 * take their name from firstFree(); the destructor removes whatever m_unfinished still names.
 */
#include "base/unfinished_folder.h"

#include "base/disk_names.h"

#include <utility>

template<class Take>
static QString firstFree(const QString &name, Take take)
{
    // Tries "Shots", then "Shots 2", "Shots 3", until take() accepts one.
    try {
        for (int number = 1;; ++number) {
            const QString numbered = number == 1 ? name : name + u' ' + QString::number(number);
            if (take(numbered))
                return numbered;
        }
    } catch (const FileError &) {
        // The disk may refuse a sign in the name. Which error that is depends on its driver.
        const QString plain = plainName(name);
        if (plain == name)
            throw;
        return firstFree(plain, take);
    }
}

UnfinishedFolder::UnfinishedFolder(const Folder &parent, const QString &name)
    : m_parent(parent)
    , m_name(name)
    , m_unfinished(firstFree(name + u" (unfinished)"_s, [&](const QString &free) {
        if (parent.exists(free))
            return false;
        parent.makeFolder(free);
        return true;
    }))
{
    m_contents.emplace(parent.absolute(m_unfinished));
}

UnfinishedFolder::~UnfinishedFolder()
{
    if (m_unfinished.isEmpty())
        return;
    // An error that left a destructor would end the program, so it is only logged.
    try {
        m_parent.removeAll(m_unfinished);
    } catch (const PeloraError &error) {
        qWarning("An unfinished folder is left over: %s", error.what());
    }
}

QString UnfinishedFolder::finish()
{
    // If no move succeeds, m_unfinished keeps the old name and the destructor still finds the
    // folder.
    m_unfinished = firstFree(m_name, [&](const QString &free) { return m_parent.move(m_unfinished, free); });
    m_parent.sync();
    return std::exchange(m_unfinished, {});
}
