#pragma once

#include "model/audio_kind.h"
#include "model/request.h"

#include <QObject>
#include <QTimer>

// A sound that somebody is describing: its kind, the model for each kind, the words, and what was set for each model. Choosing
// another kind or model loses nothing. Typing is told of when it pauses.
class AudioDraft : public QObject {
    Q_OBJECT

public:
    AudioDraft();

    AudioKind kind() const { return m_kind; }
    void setKind(AudioKind kind);
    const FalModel &model() const { return m_model; } // the one chosen for the kind, or else the usual one
    void setModel(const FalModel &model);

    const QString &liveText() const { return m_liveText; } // as typed: what is spoken, or a description
    bool hasText() const { return !QStringView(m_liveText).trimmed().isEmpty(); }
    void setText(const QString &text);
    void updateLiveDraft(const QString &text); // the field of the words tells what it holds now

    // The settings and further texts of the model, by their fields
    QString value(const QString &key) const { return value(m_model, key); }
    QString value(const FalModel &model, const QString &key) const;
    void set(const QString &key, const QString &value);
    void updateLiveValue(const QString &key, const QString &text); // the field of a further text tells what it holds now

    // What a request carries. It names every setting, since some models refuse to go without.
    QMap<QString, QString> options() const;
    GenerationRequest request() const;          // paid by credits where there are any
    const FalModel::TextInput *missing() const; // the first text that the model needs and hasn't got; or null

    bool isUntouched() const;
    void clear();                                // the words, and everything of this model
    void load(const GenerationRequest &request); // what made a sound; nothing happens when no model for sounds did
    void reset();                                // as a new one

Q_SIGNALS:
    void changed();
    void modelChanged(); // or the kind; `changed` comes, too
    void textReplaced(); // one of the texts may have been changed by somebody else than its field
    void cleared();

private:
    void chooseModel();
    void publish();
    void replaced();
    void type(QString &text, const QString &typed);

    AudioKind m_kind = AudioKind::voice;
    QMap<AudioKind, QString> m_chosen; // by their ids
    FalModel m_model;
    QMap<QString, QMap<QString, QString>> m_values; // by the id of the model
    QString m_liveText;
    QTimer m_pause;
};
