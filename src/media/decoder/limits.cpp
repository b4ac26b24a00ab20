#include "media/decoder/limits.h"

#include <unistd.h>

void stillWorking()
{
    constexpr unsigned patience = 300; // seconds
    alarm(patience);
}
