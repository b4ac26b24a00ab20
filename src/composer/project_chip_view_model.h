/*
 * Declares the chip's view model, which holds no project itself: each property is computed from
 * the composer's state and the library when it is read, and QML reads them again on the shared
 * signal.
 */
#pragma once

#include "composer/composer_state.h"
#include "ui/choice_chip.h"

#include <QtQml/qqmlregistration.h>

class LibraryStore;

// "Save to": the project that gets what is made.
class ProjectChipViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QList<ChipChoice> choices READ choices NOTIFY changed)
    Q_PROPERTY(QString selection READ selection WRITE setSelection NOTIFY changed) // empty: the Inbox
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(QString spoken READ spoken NOTIFY changed)

public:
    // Both are kept by reference and must outlive this object.
    ProjectChipViewModel(ComposerState &state, const LibraryStore &store);

    QList<ChipChoice> choices() const;
    QString selection() const;
    // Emits nothing itself; the signal follows from the state's projectChanged.
    void setSelection(const QString &selection);
    QString name() const;
    QString tip() const;
    QString spoken() const { return u"Save to "_s + name(); }

Q_SIGNALS:
    void changed();

private:
    ComposerState &m_state;
    const LibraryStore &m_store;
};
