#pragma once

#include "sequences/sequence_preview.h"
#include "ui/view_model.h"

// The page of one sequence: its name, its preview, and the way from there to a new clip. What stands on it has view models of its
// own.
class SequenceEditorViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(SequencePreview *preview READ preview CONSTANT)
    Q_PROPERTY(bool available READ isAvailable NOTIFY changed) // there is a sequence, and it isn't in the Trash
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool planned READ isPlanned NOTIFY changed) // it is a storyboard
    Q_PROPERTY(bool empty READ isEmpty NOTIFY changed)     // it holds no clips, not even some in the Trash
    Q_PROPERTY(bool playable READ isPlayable NOTIFY changed)
    Q_PROPERTY(QString length READ length NOTIFY changed) // of what plays; empty while nothing does
    Q_PROPERTY(QString produceTitle READ produceTitle NOTIFY changed)
    Q_PROPERTY(QString produceTip READ produceTip NOTIFY changed)
    Q_PROPERTY(bool producing READ isProducing NOTIFY changed)
    Q_PROPERTY(bool canProduce READ canProduce NOTIFY changed)
    Q_PROPERTY(bool hasResult READ hasResult NOTIFY changed) // the clip that it was last made into is there
    Q_PROPERTY(QString resultTitle READ resultTitle NOTIFY changed)
    Q_PROPERTY(QString resultTip READ resultTip NOTIFY changed)

public:
    SequenceEditorViewModel(const Shell &shell, LocalMedia &local, OpenSequence &open);

    SequencePreview *preview() { return &m_preview; }
    bool isAvailable() const { return m_open.row(); }
    QString title() const;
    bool isPlanned() const;
    bool isEmpty() const;
    bool isPlayable() const { return !m_open.clips().isEmpty(); }
    QString length() const;
    QString produceTitle() const;
    QString produceTip() const;
    bool isProducing() const { return m_producing.contains(m_open.id()); }
    bool canProduce() const { return m_open.render() && !isProducing(); }
    bool hasResult() const { return result(); }
    QString resultTitle() const;
    QString resultTip() const;

    Q_INVOKABLE void goBack();                     // to the sequences
    Q_INVOKABLE bool rename(const QString &title); // false when it is refused
    Q_INVOKABLE void addClips() { Q_EMIT m_open.pickingAsked(MediaType::video); }
    Q_INVOKABLE void produce(); // goes on when the page is left
    Q_INVOKABLE void openResult();

Q_SIGNALS:
    void changed();

private:
    void followShots();
    const Asset *result() const;
    QCoro::Task<> makeClip(QUuid id);

    const Shell &m_shell;
    LocalMedia &m_local;
    OpenSequence &m_open;
    SequencePreview m_preview;
    QSet<QUuid> m_producing; // the sequences that are being made into clips
};
