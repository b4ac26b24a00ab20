#pragma once

#include "preview/player.h"
#include "shell/pages.h"
#include "shell/tool_sheet.h"
#include "video/clip_edits.h"
#include "video/companion_list.h"
#include "video/make_sound_view_model.h"

#include <stop_token>

// The sheet that gives a clip a sound: one from the library, or one that a model makes for it.
class AddSoundViewModel : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(QList<ChipChoice> sources READ sources CONSTANT)
    Q_PROPERTY(QString source READ source WRITE setSource NOTIFY changed)
    Q_PROPERTY(bool makes READ makes NOTIFY changed)           // or else it takes a sound from the library
    Q_PROPERTY(Page makingPage READ makingPage NOTIFY changed) // empty until it is wanted
    Q_PROPERTY(QString cost READ cost NOTIFY changed)
    Q_PROPERTY(QString action READ action NOTIFY changed) // what the button says that press() does
    Q_PROPERTY(CompanionList *sounds READ sounds CONSTANT)
    Q_PROPERTY(int count READ count NOTIFY changed)          // of the sounds to choose from
    Q_PROPERTY(bool hasOwn READ hasOwn NOTIFY changed)       // the clip has a sound already,
    Q_PROPERTY(bool keepOwn MEMBER m_keepOwn NOTIFY changed) // which stays underneath
    Q_PROPERTY(bool possible READ isPossible NOTIFY changed)

public:
    AddSoundViewModel(const Shell &shell, Payment &payment, Assistant &assistant, const GalleryModel &items, ClipEdits &edits,
        SoundOrders &orders, const QUuid &clipID);
    ~AddSoundViewModel() override;

    QString message() const;
    static QList<ChipChoice> sources();
    QString source() const { return sources()[m_makes].value; }
    void setSource(const QString &source);
    bool makes() const { return m_makes; }
    Page makingPage() { return m_hasMakingPage ? Page{"Video/MakeSoundView", &m_making} : Page(); }
    QString cost() const { return m_makes ? m_making.cost() : u"Free: done on this computer."_s; }
    QString action() const { return m_makes ? m_making.action() : u"Add Sound"_s; }
    CompanionList *sounds() { return &m_sounds; }
    int count() const { return m_sounds.rowCount(); }
    bool hasOwn() const { return m_hasOwn; }
    bool isPossible() const;

    Q_INVOKABLE void choose(const QUuid &soundID);
    Q_INVOKABLE void listen(const QUuid &soundID); // or stops it
    Q_INVOKABLE void press();

Q_SIGNALS:
    void changed();

private:
    QCoro::Task<> measure();
    void play(const QUuid &soundID);
    void follow();
    void order(const OrderTerms &seen);

    Payment &m_payment;
    Assistant &m_assistant;
    const GalleryModel &m_items;
    ClipEdits &m_edits;
    SoundOrders &m_orders;
    const QUuid m_clipID;
    const QString m_clipName;
    CompanionList m_sounds;
    Player m_player;
    bool m_hasOwn = false;
    bool m_keepOwn = false;
    bool m_makes = false;
    bool m_hasMakingPage = false; // since the user first looked there
    std::stop_source m_stop;
    PART(MakeSoundViewModel, making, m_shell, m_payment, m_assistant, m_orders, m_clipID)
};
