#include "app/appearance_view_model.h"

static const auto key = u"appearance"_s;
static const auto likeDesktop = u"system"_s;
static const auto light = u"light"_s;
static const auto dark = u"dark"_s;

AppearanceViewModel::AppearanceViewModel(Settings &settings, PeloraTheme &theme)
    : m_settings(settings)
    , m_theme(theme)
{
    connect(&settings, &Settings::changed, this, [this](const QString &changedKey) {
        if (changedKey != key)
            return;
        m_theme.setAppearance(choice());
        Q_EMIT changed();
    });
    connect(&theme, &PeloraTheme::changed, this, &AppearanceViewModel::changed);
    theme.setAppearance(choice());
}

QString AppearanceViewModel::choice() const
{
    const auto stored = m_settings.get<QString>(key);
    return stored == light || stored == dark ? *stored : likeDesktop;
}

void AppearanceViewModel::choose(const QString &choice)
{
    m_settings.set(key, choice);
}

QList<ChipChoice> AppearanceViewModel::choices()
{
    return {{likeDesktop, u"System"_s}, {light, u"Light"_s}, {dark, u"Dark"_s}};
}

QList<Choice> AppearanceViewModel::menu()
{
    QList<Choice> entries{{.title = u"Appearance"_s, .enabled = false}};
    for (const ChipChoice &offered : choices())
        entries.append({.title = offered.label,
            .action = [this, value = offered.value] { choose(value); },
            .selected = offered.value == choice()});
    return entries;
}

QString AppearanceViewModel::switchTitle() const
{
    return m_theme.dark() ? u"Switch to Light Mode"_s : u"Switch to Dark Mode"_s;
}

void AppearanceViewModel::switchOver()
{
    choose(m_theme.dark() ? light : dark);
}
