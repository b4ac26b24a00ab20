#pragma once

#include "preview/player.h"
#include "shell/tool_sheet.h"

// A sheet in which two handles mark the part of a clip or sound to keep, and that part can be played. Times are in seconds.
class TrimSheet : public ToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Clips and sounds have their own.")
    Q_PROPERTY(Player *player READ player CONSTANT)
    Q_PROPERTY(double length READ length NOTIFY changed) // 0 until it is known
    Q_PROPERTY(double start READ start WRITE setStart NOTIFY changed)
    Q_PROPERTY(double end READ end WRITE setEnd NOTIFY changed)
    Q_PROPERTY(QString startText READ startText NOTIFY changed)
    Q_PROPERTY(QString endText READ endText NOTIFY changed)
    Q_PROPERTY(bool possible READ isPossible NOTIFY changed) // there is something to save, and nothing is being saved

public:
    Player *player() { return &m_player; }
    double length() const { return m_length; }
    double start() const { return m_start; }
    double end() const { return m_end; }
    // The handles stay a fifth of a second apart.
    void setStart(double time);
    void setEnd(double time);
    QString startText() const { return timeText(m_start); }
    QString endText() const { return timeText(m_end); }
    static QString clock(double seconds); // "1:15.50"
    bool isPossible() const { return m_length > 0 && isChanged() && !busy() && isOpen(); }

    Q_INVOKABLE void play(); // plays the part to keep, from its start
    Q_INVOKABLE void stop() { m_player.pause(); }
    Q_INVOKABLE void save();

Q_SIGNALS:
    void changed();

protected:
    // At first the whole item is marked, or what is given here.
    TrimSheet(const Shell &shell, const QUuid &id, double start = 0, std::optional<double> end = {});

    virtual bool isChanged() const; // whether saving would give something else than the whole item
    virtual QString timeText(double seconds) const { return clock(seconds); }
    virtual void keepMarked() = 0;
    // "12.5 of 40.0"
    QString kept() const;

    const QUuid m_id;
    Player m_player;

private:
    void measure();

    const std::optional<double> m_firstEnd;
    double m_length = 0;
    double m_start;
    double m_end = 0;
};
