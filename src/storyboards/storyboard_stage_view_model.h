#pragma once

#include "storyboards/open_storyboard.h"
#include "ui/value_list.h"

#include <QSizeF>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

// One shot of a film, as its stage shows it.
struct StageFrame {
    Q_GADGET
    QML_VALUE_TYPE(stageFrame)
    Q_PROPERTY(int position MEMBER position)
    Q_PROPERTY(QUrl picture MEMBER picture)
    Q_PROPERTY(QString type MEMBER type)
    Q_PROPERTY(bool busy MEMBER busy)

public:
    QUuid id;
    int position = 1;
    QUrl picture; // of its clip, or else of its still
    QString type;
    bool busy = false; // something is being made for it
    bool operator==(const StageFrame &) const = default;
};

// How far a film is: a reel of its shots, and how many of them are drawn and animated.
class StoryboardStageViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *frames READ frames CONSTANT) // StageFrame
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(double shape READ shape NOTIFY changed)        // of the frames, as width by height
    Q_PROPERTY(QString progress READ progress NOTIFY changed) // empty for a plan that can't be read
    Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
    Q_PROPERTY(bool complete READ isComplete NOTIFY changed) // every shot has its clip, and nothing is being made

public:
    StoryboardStageViewModel(const Shell &shell, OpenStoryboard &open);

    QAbstractItemModel *frames() { return &m_frames; }
    int count() const { return int(m_frames.values().size()); }
    double shape() const { return m_shape; }
    const QString &progress() const { return m_progress; }
    bool isBusy() const { return m_busy; }
    bool isComplete() const { return m_complete; }

    // How wide the frames can be in this room when so many stand beside each other, and how many make them widest.
    Q_INVOKABLE double frameWidth(int columns, double width, double height, double spacing) const;
    Q_INVOKABLE int columns(double width, double height, double spacing) const;

Q_SIGNALS:
    void changed();

private:
    void update();

    const Shell &m_shell;
    const OpenStoryboard &m_open;
    ValueList<StageFrame> m_frames;
    double m_shape = 1;
    QString m_progress;
    bool m_busy = false;
    bool m_complete = false;
};
