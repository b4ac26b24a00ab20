#pragma once

#include "preview/player.h"
#include "ui/view_model.h"

#include <QColor>
#include <QQmlParserStatus>
#include <QQuickPaintedItem>
#include <QUuid>

#include <stop_token>

namespace SoundStage {

// The colour of a waveform's bar at this fraction of the sound: from rose over violet to amber.
QColor colour(double fraction);

// As many levels as that, by which a waveform is drawn, or none for a file that has no sound to draw.
QCoro::Task<QList<float>> levels(QString path, int count, std::stop_token stop);

} // namespace SoundStage

// The player and the waveform of a sound stage. `ofItem`, `large`, `autoplay` and `transportID` count as they are when it is
// made.
class SoundStageViewModel : public ViewModel, public QQmlParserStatus {
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QUrl url READ url WRITE setUrl NOTIFY inputChanged)
    Q_PROPERTY(bool ofItem MEMBER m_ofItem NOTIFY inputChanged) // as of a Player
    Q_PROPERTY(bool large MEMBER m_large NOTIFY inputChanged)
    Q_PROPERTY(bool autoplay MEMBER m_autoplay NOTIFY inputChanged)
    Q_PROPERTY(QString transportID MEMBER m_transportID NOTIFY inputChanged) // empty: it stays outside the SoundTransport
    Q_PROPERTY(Player *player READ player CONSTANT)
    Q_PROPERTY(QList<float> levels READ levels NOTIFY levelsChanged)
    Q_PROPERTY(bool loading READ isLoading NOTIFY levelsChanged)
    Q_PROPERTY(bool started READ hasStarted NOTIFY playedChanged)
    Q_PROPERTY(double playedBars READ playedBars NOTIFY playedChanged) // the share of the bars that have been played

public:
    explicit SoundStageViewModel(QObject *parent = nullptr);
    ~SoundStageViewModel() override;

    QUrl url() const { return m_player.url(); }
    void setUrl(const QUrl &url);
    Player *player() { return &m_player; }
    const QList<float> &levels() const { return m_levels; }
    bool isLoading() const { return m_loading; }
    bool hasStarted() const { return m_player.isPlaying() || m_player.time() > 0 || m_player.isScrubbing(); }
    double playedBars() const;

    void classBegin() override { }
    void componentComplete() override;

Q_SIGNALS:
    void inputChanged();
    void levelsChanged();
    void playedChanged();

private:
    void loadLevels();
    void setLevels(const QList<float> &levels, bool loading);

    bool m_ofItem = false;
    bool m_large = false;
    bool m_autoplay = false;
    QString m_transportID;
    QUuid m_id; // the stage's id in the transport

    Player m_player;
    QList<float> m_levels;
    bool m_loading = true;
    std::optional<std::stop_source> m_reading; // stops the reading of the levels, once that has begun
};

// Levels as bars in the colours of the ramp, mirrored about the middle line.
class WaveformBars : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<float> levels MEMBER m_levels NOTIFY changed)

public:
    explicit WaveformBars(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

Q_SIGNALS:
    void changed();

private:
    QList<float> m_levels;
};

// A round light that fades from its colour in the middle to nothing at the item's edges.
class RadialGlow : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit RadialGlow(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

Q_SIGNALS:
    void changed();

private:
    QColor m_color;
};
