#include "store/place.h"

#include "base/text.h"

static constexpr struct {
    const char *text;
    const char *title;
} fixedPlaces[] = {
    {"all", "All Media"}, {"inbox", "Inbox"}, {"recent", "Recent"}, {"favorites", "Favorites"}, {"trash", "Trash"}};

QString Place::title() const
{
    return QLatin1String(fixedPlaces[m_projectID ? all : m_kind].title);
}

QString Place::text() const
{
    return m_projectID ? uuidText(*m_projectID) : QLatin1String(fixedPlaces[m_kind].text);
}

Place Place::fromText(const QString &text)
{
    for (int kind = all; kind < project; ++kind) {
        if (text == QLatin1String(fixedPlaces[kind].text))
            return Kind(kind);
    }
    const std::optional<QUuid> id = uuidFrom(text);
    return id ? Place(*id) : Place();
}
