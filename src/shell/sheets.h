#pragma once

#include "model/clip_tool.h"
#include "shell/pages.h"
#include "shell/tool_sheet.h"

#include <memory>

// The sheets of the library window, to which features add theirs.
class Sheets : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has them.")
    Q_PROPERTY(QList<Page> standing READ standing CONSTANT)
    Q_PROPERTY(Page tool READ tool NOTIFY changed) // the sheet of the clip tool, until it has faded

public:
    // Makes a sheet for what it is opened with, whose items are in the library. Where several sheets serve one tool, those that
    // aren't meant return null.
    using Make = std::function<std::unique_ptr<ToolSheet>(const ClipTool &opened)>;

    explicit Sheets(const LibraryStore &store);

    void add(const Page &sheet) { m_standing.append(sheet); } // one that is always there, and opens as its view model says
    void add(ClipTool::Kind tool, MediaType type, const char *file, const Make &make); // one that is made for each opening

    // Names the sheet in which clips or sounds are being edited. It closes when the one item that it works on leaves the library.
    const std::optional<ClipTool> &clipTool() const { return m_clipTool; }
    void setClipTool(const std::optional<ClipTool> &tool);

    const QList<Page> &standing() const { return m_standing; }
    Page tool() const { return {m_file, m_sheet.get()}; }
    Q_INVOKABLE void forget(); // called when the closed sheet has faded

Q_SIGNALS:
    void changed();

private:
    void open(ClipTool tool);

    struct Kind {
        ClipTool::Kind tool;
        MediaType type;
        const char *file;
        Make make;
    };
    const LibraryStore &m_store;
    QList<Page> m_standing;
    std::vector<Kind> m_kinds;
    std::optional<ClipTool> m_clipTool;
    const char *m_file = "";
    std::unique_ptr<ToolSheet> m_sheet;
};
