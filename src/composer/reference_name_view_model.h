#pragma once

#include "composer/composer_state.h"
#include "store/library_store.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// Names an attached image and says what it is for. Nothing counts until it is saved.
class ReferenceNameViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QString title READ title NOTIFY begun)
    Q_PROPERTY(QString file READ file NOTIFY begun)
    Q_PROPERTY(QString label READ label WRITE setLabel NOTIFY changed)
    Q_PROPERTY(QString mention READ mention NOTIFY changed)
    Q_PROPERTY(QString role READ role NOTIFY changed)

public:
    ReferenceNameViewModel(const LibraryStore &store, ComposerState &state)
        : m_store(store)
        , m_state(state)
    {
    }

    Q_INVOKABLE void begin(const QUuid &assetID);
    Q_INVOKABLE bool save(); // false, with an error, when the name can't be used

    const QString &title() const { return m_title; }
    const QString &file() const { return m_file; }
    const QString &label() const { return m_label; }
    void setLabel(const QString &label);
    QString mention() const; // how the prompt calls the image under this label
    QString role() const { return m_role.value_or(u"Unspecified"_s); }
    Q_INVOKABLE QList<Choice> roles();

Q_SIGNALS:
    void begun();
    void changed();

private:
    const LibraryStore &m_store;
    ComposerState &m_state;
    QUuid m_assetID;
    QString m_title;
    QString m_file;
    QString m_label;
    std::optional<QString> m_role;
};
