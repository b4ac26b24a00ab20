#pragma once

#include "model/references.h"
#include "references/saved_reference_suggestion.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <functional>

// One row of the @ menu.
struct Mention {
    Q_GADGET
    QML_VALUE_TYPE(mention)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(bool saved READ isSaved)
    Q_PROPERTY(QUrl picture READ pictureUrl)
    Q_PROPERTY(bool enabled READ enabled)

public:
    QString title;
    QString name;                  // what it stands for in the prompt
    std::optional<QUuid> savedID;  // a saved reference gets its name only when it is attached
    std::function<QUrl()> picture; // asked for when the row comes into sight
    bool heading = false;

    bool isSaved() const { return savedID.has_value(); }
    bool enabled() const { return isSaved() || !name.isEmpty(); }
    QUrl pictureUrl() const { return picture ? picture() : QUrl(); }
};

// What the @ menu of a text editor offers. The functions are asked only when the menu opens, or a row of it is chosen.
class Mentions : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The view model of an editor has one.")

public:
    std::function<QList<ReferenceBinding>()> references = [] { return QList<ReferenceBinding>(); };
    std::function<QList<SavedReferenceSuggestion>()> saved = [] { return QList<SavedReferenceSuggestion>(); };
    // Attaches a saved reference, and returns its @name; none when that fails, of which it tells the user itself.
    std::function<std::optional<QString>(const QUuid &id)> attachSaved = [](const QUuid &) { return std::nullopt; };

    QList<Mention> offered() const;
    Q_INVOKABLE QString textFor(const Mention &mention) const; // what takes the place of the "@"; empty when it stays
};
