/*
 * Keeps what is typed into storyboards in a list until it is written to the library. type()
 * records a value and starts a single-shot timer, whose end runs save(); leaving the text or
 * changing the workspace shortens the wait, and quitting saves directly. save() writes each entry
 * as an undo step through change() and keeps those that fail for another try. Until then apply()
 * lays the typed values over a plan that was read from the library.
 */
#include "storyboards/story_texts.h"

#include "store/saved_sequences.h"

#include <QCoreApplication>

#include <algorithm>

using namespace std::chrono_literals;

// The result points into the given plan, so it holds only until that plan goes away or its list of
// shots changes.
QString *StoryText::in(Storyboard &plan) const
{
    if (kind == script)
        return &plan.script;
    if (kind == style)
        return &plan.style;
    const auto shot = std::ranges::find(plan.shots, shotID, &StoryShot::id);
    return shot == plan.shots.end() ? nullptr : kind == picture ? &shot->picture : &shot->motion;
}

StoryTexts::StoryTexts(const Shell &shell)
    : m_shell(shell)
{
    m_saving.setSingleShot(true);
    connect(&m_saving, &QTimer::timeout, this, &StoryTexts::save);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &StoryTexts::leave);
    connect(qApp, &QCoreApplication::aboutToQuit, this, &StoryTexts::save);
}

quint64 StoryTexts::gestureIn(const StoryText &text)
{
    // The number stays the same while the same text is typed into. Another text, or the same one
    // after leave(), gets a new tick and so begins a new step of Undo.
    if (m_current != text) {
        m_current = text;
        m_gesture = m_shell.store.requireLibrary().history().tick();
    }
    return m_gesture;
}

void StoryTexts::type(const StoryText &text, const QString &value)
{
    const std::shared_ptr<Library> &library = m_shell.store.library();
    const ClipSequence *film = library ? library->tables().sequences.record(text.filmID) : nullptr;
    std::optional<Storyboard> plan = film ? film->storyboard() : std::nullopt;
    const QString *saved = plan ? text.in(*plan) : nullptr;
    if (!saved)
        return;
    const auto same = [&](const Typed &typed) { return typed.library == library && typed.text == text; };
    auto typed = std::ranges::find_if(m_typed, same);
    // The value that still waits counts before the saved one. With "a" saved and "ab" waiting,
    // typing "a" again must be recorded, or "ab" would be saved.
    if (value == (typed == m_typed.end() ? *saved : typed->value))
        return; // the field only shows what is there
    // What can be ordered depends on which texts are there at all.
    const bool isUrgent = saved->trimmed().isEmpty() != value.trimmed().isEmpty();
    if (typed == m_typed.end())
        typed = m_typed.insert(typed, Typed{library, text, {}, 0});
    typed->value = value;
    typed->gesture = gestureIn(text);
    // Going from an empty text to "A" saves at the next turn of the event loop, while "A" to "AB"
    // waits. Each start begins the wait anew, so steady typing puts off the save.
    m_saving.start(isUrgent ? 0ms : 500ms);
    Q_EMIT this->typed();
}

void StoryTexts::apply(const QUuid &filmID, Storyboard &plan) const
{
    for (const Typed &typed : m_typed) {
        if (QString *text = typed.text.filmID == filmID ? typed.text.in(plan) : nullptr)
            *text = typed.value;
    }
}

// It may be an edit that takes the keyboard from the text. The library is still telling everybody of that and can take no other
// edit, so what was typed is saved a moment later.
void StoryTexts::leave()
{
    m_current.reset();
    if (!m_typed.isEmpty())
        m_saving.start(0ms);
}

// What belongs to a workspace that was left concerns nobody who works in this one.
bool StoryTexts::save()
{
    m_saving.stop();
    QString problem;
    for (qsizetype i = 0; i < m_typed.size();) {
        const Typed typed = m_typed[i];
        const QString step = typed.text.shotID.isNull() ? u"Edit Storyboard"_s : u"Edit Shot"_s;
        try {
            change(*typed.library, typed.text.filmID, step, typed.gesture, [&](Storyboard &plan) {
                if (QString *text = typed.text.in(plan))
                    *text = typed.value;
            });
            // Removing the entry moves the next one to this index, so only a failure advances it.
            // An entry whose shot is gone writes nothing and is dropped here as well.
            m_typed.removeAt(i);
        } catch (const PeloraError &error) {
            // A failure in another library is not reported and doesn't make the result false, but
            // its entry stays in the list and is tried again.
            if (typed.library == m_shell.store.library())
                problem = error.message();
            ++i;
        }
    }
    if (!m_typed.isEmpty())
        m_saving.start(2s);
    setProblem(problem);
    return problem.isEmpty();
}

bool StoryTexts::mention(const QUuid &referenceID)
{
    if (!m_current)
        return false;
    try {
        // The gesture of the current typing is reused, so that the mention belongs to the same
        // step of Undo as the text around it.
        change(m_shell.store.requireLibrary(), m_current->filmID, u"Edit Storyboard"_s, m_gesture, [&](Storyboard &plan) {
            // Removing it first keeps the reference from being listed twice: mentioning C turns A,
            // B, C into C, A, B.
            plan.referenceIDs.removeAll(referenceID);
            plan.referenceIDs.prepend(referenceID);
        });
        return true;
    } catch (const PeloraError &error) {
        setProblem(error.message());
        return false;
    }
}

void StoryTexts::change(
    Library &library, const QUuid &filmID, const QString &name, quint64 gesture, const std::function<void(Storyboard &)> &change)
{
    UndoStep step(name, LibraryTable::sequences);
    step.gesture = gesture;
    library.edit(step, [&](Edit &edit) {
        // The film is looked up inside the edit. If it is gone, or its draft has no storyboard,
        // nothing is changed and nothing is thrown here.
        if (const ClipSequence *film = library.tables().sequences.record(filmID)) {
            m_shell.savedSequences.changeSequence(edit, *film, [&](SequenceDraft &draft) {
                if (draft.storyboard)
                    change(*draft.storyboard);
            });
        }
    });
}

void StoryTexts::setProblem(const QString &problem)
{
    // The new problem is stored and compared with the old one in one go, so repeated failures with
    // the same message signal only once.
    if (std::exchange(m_problem, problem) != problem)
        Q_EMIT problemChanged();
}
