#include "shell/action_panels.h"

#include "shell/alerts.h"

void ActionPanels::open(int action, const char *file, std::unique_ptr<ActionPanel> panel)
{
    close();
    connect(panel.get(), &ActionPanel::closed, this, &ActionPanels::close);
    std::unique_ptr<ActionPanel> before = std::exchange(m_panel, std::move(panel));
    m_action = action;
    m_file = file;
    Q_EMIT changed();
    release(std::move(before));
}

void ActionPanels::close()
{
    if (std::exchange(m_action, -1) < 0)
        return;
    m_alerts.follow(*m_panel); // nobody reads there any more what goes wrong
    Q_EMIT changed();
}

void ActionPanels::forget()
{
    if (m_action >= 0 || !m_panel)
        return;
    std::unique_ptr<ActionPanel> before = std::move(m_panel);
    Q_EMIT changed();
    release(std::move(before));
}

void ActionPanels::release(std::unique_ptr<ActionPanel> panel)
{
    ActionPanel *old = panel.release(); // one of its own functions may be running
    if (!old)
        return;
    old->disconnect(this); // it has none to close any more
    old->setParent(this);
    if (old->busy())
        connect(old, &ActionPanel::busyChanged, old, &QObject::deleteLater);
    else
        old->deleteLater();
}
