#pragma once

#include <QObject>
#include <QString>
#include <QtQml/qqmlregistration.h>

#include <span>

// What a symbol's name draws: a ligature of the font Material Icons, turned if need be.
struct SymbolPicture {
    const char *name;
    const char *ligature;
    int rotation = 0;
};

// Every symbol name that views may use.
std::span<const SymbolPicture> symbolPictures();

class Symbols : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString fontFamily READ fontFamily CONSTANT)

public:
    QString fontFamily() const { return QStringLiteral("Material Icons"); }
    Q_INVOKABLE QString ligature(const QString &name) const; // unknown name: empty, with a warning
    Q_INVOKABLE int rotation(const QString &name) const;
};
