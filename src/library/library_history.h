#pragma once

#include "library/record_table.h"
#include "workspace/project_links.h"

#include <QCoroTask>
#include <QObject>

#include <optional>
#include <vector>

class Library;

// What the user can undo about an edit: its name in the menu, and the tables whose changes count. An edit without a name is no
// step.
struct UndoStep {
    UndoStep() = default;
    UndoStep(const QString &name, LibraryTables recorded = allTables)
        : name(name)
        , recorded(recorded)
    {
    }

    QString name;
    LibraryTables recorded;
    bool forEachRow = false; // each row gets a step of its own, unless there are more than the history keeps
    // Edits of one gesture are one step, such as all that is typed into a field and saved now and then, unless another step comes
    // between them. LibraryHistory::tick() gives a number that no other gesture has.
    quint64 gesture = 0;
    ProjectLinks::Projects unlinked; // things beside the tables that lose their project with the edit, and which that was
};

// Values of one row at one moment, by column.
struct LibraryRecord {
    LibraryTable kind;
    QUuid id;
    std::vector<std::pair<int, FieldValue>> fields;
};

struct LibraryEdit {
    struct Patch {
        std::optional<LibraryRecord> before; // none: the edit made the row
        std::optional<LibraryRecord> after;  // none: the edit removed it
    };

    QString name;
    std::vector<Patch> patches;
    quint64 asked = 0; // when the user asked for it, by the history's clock
    ProjectLinks::Projects unlinked = {};
    quint64 gesture = 0;
    qint64 bytes = 0; // about how much memory the step takes
};

enum class HistoryAction { undo, redo };

// The steps of Undo and Redo, the newest last. They end with the library's object and are never saved.
class LibraryHistory : public QObject {
    Q_OBJECT

public:
    const std::vector<LibraryEdit> &undo() const { return m_undo; }
    const std::vector<LibraryEdit> &redo() const { return m_redo; }

    // Puts what the user asks for in order: work with files is remembered later than it was asked for.
    quint64 tick() { return ++m_clock; }
    using Patches = std::vector<LibraryEdit::Patch>;
    static Patches patches(const UndoStep &step, const std::vector<RowChange> &changes); // what the step needs of an edit
    void remember(const UndoStep &step, Patches patches, quint64 asked);
    // Makes one step of several edits that added assets. Undo moves the assets to the Trash.
    void rememberAddedAssets(const Rows<Asset> &assets, const QString &name);
    void clear();

    // Takes the newest step back, or makes it again, with its files. That may have to wait for other files; what the user
    // asks for meanwhile is left alone.
    QCoro::Task<> apply(std::shared_ptr<Library> library, HistoryAction action);

Q_SIGNALS:
    void changed();
    // An edit that took things beside the tables out of their projects was taken back, or made again.
    void relinked(const ProjectLinks::Projects &unlinked, HistoryAction action);

private:
    void remember(LibraryEdit edit);
    bool join(const LibraryEdit &edit); // false when it has to be a step of its own

    std::vector<LibraryEdit> m_undo;
    std::vector<LibraryEdit> m_redo;
    quint64 m_clock = 0;
};
