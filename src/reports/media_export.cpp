#include "reports/media_export.h"

MediaExport::MediaExport(const Shell &shell)
    : m_shell(shell)
{
}
