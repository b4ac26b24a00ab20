#pragma once

#include <QList>
#include <QString>
#include <QStringBuilder>
#include <QUrl>
#include <QUuid>

#include <functional>
#include <optional>

struct Shell;

// A saved reference as the @ menu of a prompt offers it.
struct SavedReferenceSuggestion {
    QUuid id;
    QString handle;                  // the @name, as it is drawn
    QString kind;                    // "Generic" for one without a particular kind
    qint64 count = 0;                // how many of its images are still in the library
    std::optional<QString> project;  // the name of its project; none for a global reference
    std::function<QUrl()> thumbnail; // of its first remaining image: the disk is asked only for one that is shown

    QString title() const
    {
        const QStringView shownKind = kind == u"Generic" ? QStringView() : kind;
        return u'@' % handle % u" — " % shownKind % (shownKind.isEmpty() ? u"" : u" · ") % QString::number(count)
            % (count == 1 ? u" image" : u" images"); // one text at once: there may be thousands of them
    }
};

// The saved references that serve a project, or the Inbox if there is none, and have an image that isn't attached yet.
QList<SavedReferenceSuggestion> savedReferenceSuggestions(
    const Shell &shell, const std::optional<QUuid> &projectID, const QList<QUuid> &attached = {});
