#pragma once

#include <QObject>

// Declares an object that a class owns and QML reads, with the arguments that it is made from:
//
//   PART(Gallery, gallery, m_shell)      gives the member m_gallery, and gallery() for C++ and QML
//
// What follows it in the class is private.
#define PART(Type, name, ...)                                                                                                    \
    Q_PROPERTY(Type *name READ name CONSTANT)                                                                                    \
public:                                                                                                                          \
    Type *name()                                                                                                                 \
    {                                                                                                                            \
        return &m_##name;                                                                                                        \
    }                                                                                                                            \
                                                                                                                                 \
private:                                                                                                                         \
    Type m_##name{__VA_ARGS__};
