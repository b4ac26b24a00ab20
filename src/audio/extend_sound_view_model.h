#pragma once

#include "audio/paid_tool_sheet.h"
#include "model/audio_kind.h"
#include "store/sound_lookups.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"

// The sheet in which a model carries a sound on, before its start or after its end.
class ExtendSoundViewModel : public PaidToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(bool speech READ isSpeech CONSTANT) // which no model carries on
    Q_PROPERTY(QString message READ message CONSTANT)
    // The kind of sound, and the model
    Q_PROPERTY(QList<ChipChoice> kinds READ kinds CONSTANT)
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)
    Q_PROPERTY(QString modelText READ modelText NOTIFY changed)
    Q_PROPERTY(QString about READ about NOTIFY changed)
    // What comes next, and what shouldn't
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(QString extraTitle READ extraTitle NOTIFY changed) // empty: the model takes no other text
    Q_PROPERTY(QString extraPlaceholder READ extraPlaceholder NOTIFY changed)
    Q_PROPERTY(QString extra READ extra WRITE setExtra NOTIFY changed)
    // How much is added, and where
    Q_PROPERTY(QString addingText READ addingText NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> ends READ ends CONSTANT)
    Q_PROPERTY(bool hasEnds READ hasEnds NOTIFY changed) // or else it is the end
    Q_PROPERTY(QString end READ end WRITE setEnd NOTIFY changed)
    // Another way to more of it
    Q_PROPERTY(QString songNote READ songNote CONSTANT)     // of a song that is sung; may be empty
    Q_PROPERTY(QString longerNote READ longerNote CONSTANT) // of any other sound; may be empty

public:
    ExtendSoundViewModel(const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &soundID);

    bool isSpeech() const { return !m_start; }
    QString message() const;

    static QList<ChipChoice> kinds();
    QString kind() const { return rawText(m_kind); }
    void setKind(const QString &kind);
    QString modelText() const { return titleOf(model()); }
    Q_INVOKABLE QList<Choice> models();
    QString about() const;

    QString placeholder() const;
    QString extraTitle() const { return extraInput().label; }
    QString extraPlaceholder() const { return extraInput().placeholder; }
    QString extra() const { return m_extras.value(extraInput().field); }
    void setExtra(const QString &text);

    QString addingText() const;
    Q_INVOKABLE QList<Choice> lengths();
    static QList<ChipChoice> ends();
    bool hasEnds() const { return extensionSetting(model(), true); }
    QString end() const { return m_atStart ? u"start"_s : u"end"_s; }
    void setEnd(const QString &end);

    QString songNote() const;
    QString longerNote() const;
    Q_INVOKABLE void makeLonger();
    Q_INVOKABLE void sayMore();

    QString refusal() const override;
    bool isReady() const override { return m_start && PaidToolSheet::isReady(); }

protected:
    const FalModel &model() const override;
    QMap<QString, QString> options() const override;
    QMap<QString, QString> knownOptions() const override;
    QMap<QString, QString> extras() const override;
    void setExtras(const QMap<QString, QString> &extras) override;
    qint64 billedSeconds() const override;
    QString unknownLength() const override { return u"—"_s; }
    QString orderedText() const override;

private:
    void choose(const FalModel &model);
    void prepare();
    FalModel::TextInput extraInput() const { return model().textList().value(0); }
    double adding() const { return m_adding.toDouble(); }
    void reuse(const Asset &made);

    const std::optional<ExtendStart> m_start;
    const std::optional<FalModel> m_longer; // the model that can make the original longer
    const bool m_sung;
    ExtendKind m_kind = ExtendKind::music;
    QMap<ExtendKind, QString> m_chosen; // by their ids
    QString m_adding = u"10"_s;
    bool m_atStart = false;
    QMap<QString, QString> m_extras;
};
