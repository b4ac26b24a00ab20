#pragma once

#include "shell/pages.h"
#include "shell/shell.h"
#include "ui/view_model.h"

#include <map>
#include <memory>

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

// Opens the sheet for the window's clip tool.
class ToolSheets : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Page page READ page NOTIFY changed) // the sheet that is open, or fades

public:
    // Makes a sheet for these items, which are in the library.
    using Make = std::function<std::unique_ptr<ToolSheet>(const QList<QUuid> &ids)>;

    ToolSheets(const LibraryStore &store, WorkspaceState &state);

    void add(ClipTool::Kind tool, MediaType type, const char *file, const Make &make);

    Page page() const;
    Q_INVOKABLE void forget(); // called when the closed sheet has faded

Q_SIGNALS:
    void changed();

private:
    void follow();

    struct Kind {
        const char *file;
        Make make;
    };
    const LibraryStore &m_store;
    WorkspaceState &m_state;
    std::map<std::pair<ClipTool::Kind, MediaType>, Kind> m_kinds;
    const char *m_file = "";
    std::unique_ptr<ToolSheet> m_sheet;
};
