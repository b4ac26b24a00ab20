#include "app/appearance_view_model.h"

static const auto key = QStringLiteral("appearance");
static const auto likeDesktop = QStringLiteral("system");
static const auto light = QStringLiteral("light");
static const auto dark = QStringLiteral("dark");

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
    return {{likeDesktop, QStringLiteral("System")}, {light, QStringLiteral("Light")}, {dark, QStringLiteral("Dark")}};
}

QList<Choice> AppearanceViewModel::menu()
{
    QList<Choice> entries{{.title = QStringLiteral("Appearance"), .enabled = false}};
    for (const ChipChoice &offered : choices())
        entries.append({.title = offered.label,
            .action = [this, value = offered.value] { choose(value); },
            .selected = offered.value == choice()});
    return entries;
}

QString AppearanceViewModel::switchTitle() const
{
    return m_theme.dark() ? QStringLiteral("Switch to Light Mode") : QStringLiteral("Switch to Dark Mode");
}

void AppearanceViewModel::switchOver()
{
    choose(m_theme.dark() ? light : dark);
}
