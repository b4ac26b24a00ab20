#pragma once

#include "shell/pages.h"
#include "ui/view_model.h"

#include <memory>

class Alerts;

// The view model of a panel that an action opens. Each opening has its own.
class ActionPanel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of a panel has its own.")

public:
    using ViewModel::ViewModel;

    Q_INVOKABLE void close()
    {
        m_isClosed = true;
        Q_EMIT closed();
    }

Q_SIGNALS:
    void closed();

protected:
    bool isClosed() const { return m_isClosed; } // it can still be pressed while it fades, and must order nothing then

private:
    bool m_isClosed = false;
};

// Opens the panel of an action beside its button in the inspector, one at a time. What a panel has ordered goes on when it
// closes, and if that fails, the window tells it.
class ActionPanels : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Page page READ page NOTIFY changed)    // the panel that is open, or fades
    Q_PROPERTY(int action READ action NOTIFY changed) // whose panel is open, or -1

public:
    explicit ActionPanels(Alerts &alerts)
        : m_alerts(alerts)
    {
    }

    void open(int action, const char *file, std::unique_ptr<ActionPanel> panel);
    Q_INVOKABLE void close();
    Q_INVOKABLE void forget(); // called when the closed panel has faded

    Page page() const { return {m_file, m_panel.get()}; }
    int action() const { return m_action; }

Q_SIGNALS:
    void changed();

private:
    void release(std::unique_ptr<ActionPanel> panel);

    Alerts &m_alerts;
    int m_action = -1;
    const char *m_file = "";
    std::unique_ptr<ActionPanel> m_panel;
};
