#pragma once

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// Credit amounts inside running text: "12 credits" becomes the credits' sign and the number. `CreditText` shows it.
class CreditMark : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // Returns styled text, in which everything but the amounts is shown as it stands.
    Q_INVOKABLE QString styled(const QString &text, const QColor &tint) const;
};
