#pragma once

#include "audio/join_sheet.h"
#include "audio/sound_edits.h"
#include "audio/sound_picker.h"
#include "shell/part.h"
#include "ui/choice.h"

// The sheet in which sounds are joined. It shows either their list or the picker of further ones.
class JoinSoundsViewModel : public JoinSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(bool picking READ isPicking NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed) // how many sounds there are, or are chosen
    Q_PROPERTY(QString cancelText READ cancelText NOTIFY changed)
    Q_PROPERTY(QString addText READ addText NOTIFY changed)
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)
    Q_PROPERTY(QString gap READ gap NOTIFY changed) // as its menu calls it
    Q_PROPERTY(bool smooth MEMBER m_smooth NOTIFY smoothChanged)

public:
    JoinSoundsViewModel(
        const Shell &shell, const BillingState &billing, const GalleryModel &items, SoundEdits &edits, const QList<QUuid> &ids);

    bool isPicking() const { return m_isPicking; }
    QString title() const;
    QString message() const;
    QString status() const;
    QString cancelText() const;
    QString addText() const;
    bool canAdd() const { return !m_picker.picked().isEmpty(); }
    QString gap() const;
    Q_INVOKABLE QList<Choice> gaps();

    Q_INVOKABLE void toggle(const QUuid &id); // plays a sound, or stops it
    Q_INVOKABLE void choose();                // shows the picker
    Q_INVOKABLE void add();                   // what was chosen there
    void cancel() override;
    void leaveOut(const QUuid &id) override;
    void join() override;

Q_SIGNALS:
    void smoothChanged();

protected:
    double total() const override;
    void describe(JoinRow &row, const Asset &sound) const override;

private:
    void follow();
    void stop();
    void setPicking(bool picking);
    void suggestGap();

    const GalleryModel &m_items;
    SoundEdits &m_edits;
    SoundJoinGap m_gap = SoundJoinGap::none;
    bool m_isGapChosen = false;
    bool m_smooth = false;
    bool m_isPicking = false;
    PART(SoundPicker, picker, m_shell, m_items, [this](const QUuid &id) { return length(id); })
};
