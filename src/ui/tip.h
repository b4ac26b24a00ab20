#pragma once

#include <QObject>
#include <QtQml/qqml.h>

// The tooltip of an item, also of a disabled one: `Tip.text: "…"`.
class Tip : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Attached to what it explains.")
    QML_ATTACHED(Tip)
    Q_PROPERTY(QString text MEMBER m_text NOTIFY textChanged)

public:
    explicit Tip(QObject *item);
    static Tip *qmlAttachedProperties(QObject *item) { return new Tip(item); }

    QString text() const { return m_text; }

Q_SIGNALS:
    void textChanged();

private:
    QString m_text;
};
