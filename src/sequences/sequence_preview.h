#pragma once

#include "intake/local_media.h"
#include "preview/player.h"
#include "sequences/open_sequence.h"

// Plays the open sequence as it will be produced. After an edit that one can see or hear it is laid out again, and comes back at
// the time where it was. Its picture stays until the new one is there.
class SequencePreview : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The editor has one.")
    Q_PROPERTY(Player *player READ player NOTIFY changed)   // null while there is nothing to play
    Q_PROPERTY(bool waiting READ isWaiting NOTIFY changed)  // for the first picture
    Q_PROPERTY(QString failure READ failure NOTIFY changed) // why the sequence can't be played

public:
    SequencePreview(const LibraryStore &store, const LocalMedia &local, OpenSequence &open);

    Player *player() const { return m_player.get(); }
    bool isWaiting() const { return m_waiting; }
    const QString &failure() const { return m_failure; }
    void pause();

Q_SIGNALS:
    void changed();

private:
    void follow();
    void tryAgain();
    QCoro::Task<> layOut(int layout);
    void finish(const std::optional<SequenceRender> &render, const QString &failure, const QSet<QString> &missingFiles = {});
    void play(const Timeline &timeline);
    std::unique_ptr<Player> newPlayer() const;
    void advance();
    void swap();

    // All that decides what is seen and heard.
    struct Content {
        QList<SequenceClip> clips;
        QList<SequenceSound> sounds;
        QStringList files;
        QString transition;
        double clipVolume = 0;
        bool operator==(const Content &) const = default;
    };
    Content content() const;

    const LibraryStore &m_store;
    const LocalMedia &m_local;
    OpenSequence &m_open;
    std::optional<Content> m_content; // of the newest layout, also while that is being made
    int m_layout = 0;                 // counts them, so that a late one is known
    QString m_failure;
    bool m_waiting = false;
    std::unique_ptr<Player> m_player;
    std::unique_ptr<Player> m_next; // takes its place as soon as it has a picture
    bool m_playsOn = false;         // and plays, since the user has started the old one meanwhile
    Lifetime m_whileAlive;
};
