#pragma once

#include <QObject>
#include <QUuid>

#include <optional>

// Which sound of the library is playing, and the way to ask its stage to play or pause. It plays nothing itself.
class SoundTransport : public QObject {
    Q_OBJECT

public:
    static SoundTransport &shared();

    struct Command {
        QUuid id; // the id of the stage that is to act
        bool play = false;
        int serial = 0; // makes a repeated command count
        bool operator==(const Command &) const = default;
    };

    std::optional<QUuid> playing() const { return m_playing; } // the sound that started last, until it stops
    void report(const QUuid &id, bool playing);

    std::optional<Command> command() const { return m_command; } // the last command that was given
    void play(const QUuid &id);
    void pause(const QUuid &id);

Q_SIGNALS:
    void playingChanged();
    void commandChanged();

private:
    void send(const QUuid &id, bool play);

    std::optional<QUuid> m_playing;
    std::optional<Command> m_command;
};
