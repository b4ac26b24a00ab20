#pragma once

#include "preview/player.h"
#include "shell/tool_sheet.h"
#include "video/clip_edits.h"
#include "video/companion_list.h"

#include <stop_token>

// The sheet that gives a clip a sound from the library.
class AddSoundViewModel : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(CompanionList *sounds READ sounds CONSTANT)
    Q_PROPERTY(int count READ count NOTIFY changed)          // of the sounds to choose from
    Q_PROPERTY(bool hasOwn READ hasOwn NOTIFY changed)       // the clip has a sound already,
    Q_PROPERTY(bool keepOwn MEMBER m_keepOwn NOTIFY changed) // which stays underneath
    Q_PROPERTY(bool possible READ isPossible NOTIFY changed)

public:
    AddSoundViewModel(const Shell &shell, const GalleryModel &items, ClipEdits &edits, const QUuid &clipID);
    ~AddSoundViewModel() override;

    QString message() const;
    CompanionList *sounds() { return &m_sounds; }
    int count() const { return m_sounds.rowCount(); }
    bool hasOwn() const { return m_hasOwn; }
    bool isPossible() const { return isOpen() && !busy() && m_sounds.hasChosen(); }

    Q_INVOKABLE void choose(const QUuid &soundID);
    Q_INVOKABLE void listen(const QUuid &soundID); // or stops it
    Q_INVOKABLE void add();

Q_SIGNALS:
    void changed();

private:
    QCoro::Task<> measure();
    void play(const QUuid &soundID);
    void follow();

    ClipEdits &m_edits;
    const QUuid m_clipID;
    const QString m_clipName;
    CompanionList m_sounds;
    Player m_player;
    bool m_hasOwn = false;
    bool m_keepOwn = false;
    std::stop_source m_stop;
};
