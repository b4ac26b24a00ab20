#pragma once

#include "audio/sound_edits.h"
#include "audio/trim_sheet.h"
#include "ui/choice.h"

class BillingState;

// The sheet in which a sound is trimmed.
class TrimSoundViewModel : public TrimSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(QString keptText READ keptText NOTIFY changed)
    Q_PROPERTY(QString fadeIn READ fadeIn NOTIFY changed)
    Q_PROPERTY(QString fadeOut READ fadeOut NOTIFY changed)
    Q_PROPERTY(bool smooth READ isSmooth WRITE setSmooth NOTIFY changed)
    // The waveform. These two are shares of the bars that stand for what is kept.
    Q_PROPERTY(QList<float> levels READ levels NOTIFY levelsChanged)
    Q_PROPERTY(bool loading READ isLoading NOTIFY levelsChanged)
    Q_PROPERTY(double firstKept READ firstKept NOTIFY changed)
    Q_PROPERTY(double lastKept READ lastKept NOTIFY changed)

public:
    TrimSoundViewModel(const Shell &shell, const BillingState &billing, SoundEdits &edits, const QUuid &id);
    ~TrimSoundViewModel() override;

    QString message() const;
    QString keptText() const;
    QString fadeIn() const { return fadeText(m_fadeIn); }
    QString fadeOut() const { return fadeText(m_fadeOut); }
    Q_INVOKABLE QList<Choice> fadesIn() { return fades(m_fadeIn); }
    Q_INVOKABLE QList<Choice> fadesOut() { return fades(m_fadeOut); }
    bool isSmooth() const { return m_smooth; }
    void setSmooth(bool smooth);

    const QList<float> &levels() const { return m_levels; }
    bool isLoading() const { return m_loading; }
    double firstKept() const;
    double lastKept() const;

Q_SIGNALS:
    void levelsChanged();

protected:
    bool isChanged() const override;
    void keepMarked() override;

private:
    static QString fadeText(double seconds);
    QList<Choice> fades(double &chosen);
    QCoro::Task<> load();
    double barAt(double time) const;

    const BillingState &m_billing;
    SoundEdits &m_edits;
    double m_fadeIn = 0;
    double m_fadeOut = 0;
    bool m_smooth = false;
    QList<float> m_levels;
    bool m_loading = true;
    std::stop_source m_reading;
};
