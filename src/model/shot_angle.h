#pragma once

#include <QList>
#include <QString>

#include <optional>

// One camera angle of a shot set.
struct ShotAngle {
    QString label;
    QString direction;              // follows "from " in the prompt
    std::optional<QString> earlier; // what older prompts said instead
    double horizontal = 0;          // degrees round the subject
    double vertical = 0;            // degrees above eye level
    double zoom = 5;                // larger is closer
    bool operator==(const ShotAngle &) const = default;

    QString prompt() const; // tells a model that edits images; the source is @Reference1

    static const QList<ShotAngle> &all();
    static const ShotAngle *named(const QString &prompt); // the angle that a prompt was written for, or null
};
