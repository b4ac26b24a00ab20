/*
 * Maps a shared file as long as its size says, so the file needs its full length beforehand. An
 * empty one throws, since mmap refuses zero bytes.
 */
#include "media/shared_slots.h"

#include "base/error.h"

#include <sys/mman.h>
#include <sys/stat.h>

#include <cerrno>

SharedSlots::SharedSlots(int file, int protection)
{
    struct stat status { };
    if (fstat(file, &status) != 0)
        throw PeloraError(qt_error_string(errno));
    m_bytes = std::size_t(status.st_size);
    m_memory = mmap(nullptr, m_bytes, protection, MAP_SHARED, file, 0);
    if (m_memory == MAP_FAILED)
        throw PeloraError(qt_error_string(errno));
}

SharedSlots::~SharedSlots()
{
    munmap(m_memory, m_bytes);
}
