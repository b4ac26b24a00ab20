#pragma once

#include "shell/shell.h"
#include "ui/choice.h"

class BillingState;

// One way to begin with an empty library.
struct GettingStartedCard {
    Q_GADGET
    QML_VALUE_TYPE(gettingStartedCard)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(Choice action READ step)
    Q_PROPERTY(bool prominent MEMBER prominent)

public:
    QString symbol;
    QString title;
    QString text;
    Choice action;
    bool prominent = false;

    Choice step() const { return action; }
};

// What the gallery shows instead of its grid while the library has never held anything.
class GettingStarted : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The gallery has one.")
    Q_PROPERTY(QList<GettingStartedCard> cards READ cards NOTIFY changed)

public:
    GettingStarted(const Shell &shell, const BillingState &billing);

    QList<GettingStartedCard> cards() const;

Q_SIGNALS:
    void changed();

private:
    GettingStartedCard generate() const;

    const Shell &m_shell;
    const BillingState &m_billing;
};
