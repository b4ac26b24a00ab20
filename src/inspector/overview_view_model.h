#pragma once

#include "inspector/detail_line.h"
#include "inspector/inspected.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QTimer>

class ItemControls;

// An item's name, status, rating and notes, edited where they stand, and its plain facts.
//
// Only what the user has typed is ever saved, to the item and the library that it was typed for: a rename or an Undo made
// elsewhere stays as it is.
class OverviewViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    Q_PROPERTY(QString notes READ notes WRITE setNotes NOTIFY notesChanged)
    Q_PROPERTY(QString status READ status NOTIFY changed)
    Q_PROPERTY(bool favorite READ isFavorite NOTIFY changed)
    Q_PROPERTY(int rating READ rating NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *facts READ facts CONSTANT) // DetailLine

public:
    OverviewViewModel(const Shell &shell, Inspected &inspected, ItemControls &controls);

    const QString &name() const { return m_name; }
    const QString &notes() const { return m_notes; }
    void setName(const QString &name);   // saved by commitName(), or when another item is shown
    void setNotes(const QString &notes); // saved half a second after the last change
    Q_INVOKABLE void commitName();
    Q_INVOKABLE void forgetName(); // goes back to the name that the item has
    void commitNotes();

    QString status() const;
    bool isFavorite() const { return m_inspected.asset() && m_inspected.asset()->favorite; }
    int rating() const { return m_inspected.asset() ? int(m_inspected.asset()->rating.value_or(0)) : 0; }
    Q_INVOKABLE QList<Choice> statuses() const;
    Q_INVOKABLE void toggleFavorite();
    Q_INVOKABLE void rate(int stars); // the same number again takes the rating away
    QAbstractItemModel *facts() { return &m_facts; }

    void finish(); // saves what was typed, and returns when it is saved

Q_SIGNALS:
    void changed();
    void nameChanged();
    void notesChanged();

private:
    // What was typed and isn't saved yet.
    struct Typed {
        std::shared_ptr<Library> library;
        QUuid assetID;
        std::optional<QString> name;
        std::optional<QString> notes;
    };
    Typed &typed();
    void leave();
    void saveLeft();
    void takeBack();
    void saveName(Typed &typed);
    void saveNotes(Typed &typed);
    void update();
    void showTexts();

    const Shell &m_shell;
    const Inspected &m_inspected;
    ItemControls &m_controls;
    Typed m_typed;
    std::pair<QUuid, QString> m_renaming; // while busy, the item that gets a new name
    QList<Typed> m_left;                  // typed for items that aren't shown any more
    QList<Typed> m_unsaved;               // the notes among it that couldn't be saved
    QString m_name;
    QString m_notes;
    QTimer m_saving;
    ValueList<DetailLine> m_facts;
};
