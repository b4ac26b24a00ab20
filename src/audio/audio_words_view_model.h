#pragma once

#include "audio/audio_draft.h"
#include "model/sound_request.h"

#include <QtQml/qqmlregistration.h>

#include <memory>
#include <vector>

// A text that a model takes beside the words: lyrics, say, or what to leave out. It lives as long as the composer, so that its
// field keeps its steps of Undo while another model is chosen.
class AudioExtraViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The words of a sound have them.")
    Q_PROPERTY(QString label READ label CONSTANT)
    Q_PROPERTY(QString placeholder READ placeholder CONSTANT)
    Q_PROPERTY(bool lyrics READ isLyrics CONSTANT)
    Q_PROPERTY(bool shown READ isShown NOTIFY changed)
    Q_PROPERTY(bool missing READ isMissing NOTIFY changed) // there are words already, but the model needs this, too
    Q_PROPERTY(QString note READ note NOTIFY changed)      // that the lyrics are too long; mostly empty
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY replaced)

public:
    AudioExtraViewModel(AudioDraft &draft, const FalModel &model, const FalModel::TextInput &input);

    const QString &label() const { return m_input.label; }
    const QString &placeholder() const { return m_input.placeholder; }
    bool isLyrics() const { return m_input.field == u"lyrics"; }
    bool isShown() const { return m_draft.model().id == m_model.id; }
    bool isMissing() const { return m_input.required && text().isEmpty() && m_draft.hasText(); }
    QString note() const;
    QString text() const { return m_draft.value(m_model, m_input.field); }
    void setText(const QString &text);

Q_SIGNALS:
    void changed();
    void replaced();

private:
    AudioDraft &m_draft;
    const FalModel m_model;
    const FalModel::TextInput m_input;
};

// What the fields of the sound composer hold: what is spoken or described, and what else the model reads.
class AudioWordsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The sound composer has one.")
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY replaced)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(bool showsExample READ showsExample NOTIFY changed) // of several lines
    Q_PROPERTY(QString count READ count NOTIFY changed)            // of the characters; empty when any number will do
    Q_PROPERTY(bool tooLong READ isTooLong NOTIFY changed)
    Q_PROPERTY(QVariantList extras READ extras CONSTANT) // AudioExtraViewModel, of all models

public:
    explicit AudioWordsViewModel(AudioDraft &draft);

    QString text() const { return m_draft.liveText(); }
    void setText(const QString &text) { m_draft.updateLiveDraft(text); }
    QString placeholder() const;
    bool showsExample() const;
    QString count() const;
    bool isTooLong() const { return promptTooLong(m_draft.liveText(), m_draft.model()).has_value(); }
    QVariantList extras() const;

Q_SIGNALS:
    void changed();
    void replaced();

private:
    AudioDraft &m_draft;
    std::vector<std::unique_ptr<AudioExtraViewModel>> m_extras;
};
