#pragma once

#include "shell/shell.h"
#include "ui/view_model.h"

// A sheet in which clips or sounds are edited. Each opening has its own, so what was chosen in it is gone afterwards. While it is
// busy it can't be cancelled; `error` tells why the last edit failed.
class ToolSheet : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(bool open READ isOpen NOTIFY closed)

public:
    explicit ToolSheet(const Shell &shell)
        : m_shell(shell)
    {
    }

    bool isOpen() const { return m_open; }
    Q_INVOKABLE virtual void cancel();
    void close();

Q_SIGNALS:
    void closed(); // nothing of it may sound on

protected:
    // Follows an edit. The new item then takes the sheet's place in the window, unless that has closed meanwhile.
    void make(QCoro::Task<QUuid> edit);

    const Shell &m_shell;

private:
    bool m_open = true;
};
