#include "actions/actions.h"

Actions::Actions(const Shell &, Payment &, Assistant &, Composer &, Jobs &, Marking &, const LastFrame &)
{
}
