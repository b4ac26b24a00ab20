#pragma once

#include "actions/panel_drafts.h"
#include "references/mentions.h"
#include "shell/part.h"
#include "storyboards/story_plans.h"
#include "ui/choice.h"
#include "ui/view_model.h"

struct Changes;

// The sheet that makes a storyboard from a script. What is typed there is kept for each project until it has become one. A
// planning goes on when the sheet closes.
class NewStoryboardViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(QString title READ title WRITE setTitle NOTIFY changed)
    Q_PROPERTY(QString script READ script WRITE setScript NOTIFY changed)
    Q_PROPERTY(QString style READ style WRITE setStyle NOTIFY changed)
    Q_PROPERTY(QString count READ count NOTIFY changed)
    Q_PROPERTY(QString shape READ shape NOTIFY changed)
    Q_PROPERTY(QString price READ price NOTIFY changed)
    Q_PROPERTY(bool planning READ isPlanning NOTIFY changed)
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    NewStoryboardViewModel(const Shell &shell, StoryPlans &plans);

    void begin(); // opens the sheet for the project that is shown, or the Inbox
    Q_INVOKABLE void close();
    bool isOpen() const { return m_open; }

    QString title() const { return m_typed[u"title"_s]; }
    void setTitle(const QString &title) { type(u"title"_s, title); }
    QString script() const { return m_typed[u"script"_s]; }
    void setScript(const QString &script) { type(u"script"_s, script); }
    QString style() const { return m_typed[u"style"_s]; }
    void setStyle(const QString &style) { type(u"style"_s, style); }
    QString count() const { return m_typed[u"count"_s]; }
    Q_INVOKABLE QList<Choice> counts();
    QString shape() const;
    Q_INVOKABLE QList<Choice> shapes();

    QString price() const { return m_plans.priceText(); }
    bool isPlanning() const { return m_plans.isPlanning(m_place); }
    bool isReady() const { return m_open && !isPlanning() && !script().trimmed().isEmpty(); }
    Q_INVOKABLE void plan();

Q_SIGNALS:
    void changed();

private:
    using Typed = PanelDrafts::Draft;

    void type(const QString &field, const QString &text);
    QCoro::Task<> plan(QUuid place, Typed typed);
    void create(const QUuid &place, const Typed &typed, const Storyboard &film, const StoryPlans::Plan &plan);
    void fail(const QUuid &place, std::exception_ptr error);
    void follow(const Changes &changes);
    std::optional<QUuid> projectOf(const QUuid &place) const { return place.isNull() ? std::nullopt : std::optional(place); }

    const Shell &m_shell;
    StoryPlans &m_plans;
    PanelDrafts m_drafts; // by project; a null id stands for the Inbox
    bool m_open = false;
    QUuid m_place;
    Typed m_typed; // what the sheet shows, also while it closes
    struct Made {
        QUuid place;
        Typed typed;
    };
    QHash<QUuid, Made> m_made; // the storyboards that Undo can still take back
    PART(Mentions, mentions)
};
