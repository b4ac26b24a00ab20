#include "composer/reference_name_view_model.h"

void ReferenceNameViewModel::begin(const QUuid &assetID)
{
    const GenerationRequest &request = m_state.request();
    const qsizetype position = request.referenceIDs.indexOf(assetID);
    const Asset *asset = m_store.tables().assets.record(assetID);
    const ReferenceBinding reference = request.orderedReferences().value(position);
    m_assetID = assetID;
    m_title = QStringLiteral("Reference %1").arg(position + 1);
    m_file = asset ? asset->filename() : QString();
    m_label = reference.label;
    m_role = reference.role;
    dismissError();
    Q_EMIT begun();
    Q_EMIT changed();
}

bool ReferenceNameViewModel::save()
{
    return attempt([this] { m_state.renameReference(m_assetID, m_label, m_role); });
}

void ReferenceNameViewModel::setLabel(const QString &label)
{
    if (std::exchange(m_label, label) != label)
        Q_EMIT changed();
}

QString ReferenceNameViewModel::mention() const
{
    return QStringLiteral("Mention as @") + ReferenceBinding::handle(m_label);
}

QList<Choice> ReferenceNameViewModel::roles()
{
    static const QStringList names{QStringLiteral("Edit source"), QStringLiteral("Subject"), QStringLiteral("Character"),
        QStringLiteral("Product"), QStringLiteral("Brand"), QStringLiteral("Location"), QStringLiteral("Logo"),
        QStringLiteral("Style"), QStringLiteral("Composition"), QStringLiteral("Color palette"), QStringLiteral("End frame")};
    const auto choice = [this](const QString &title, const std::optional<QString> &role) {
        return Choice{.title = title,
            .action =
                [=, this] {
                    m_role = role;
                    Q_EMIT changed();
                },
            .selected = m_role == role};
    };
    QList<Choice> choices{choice(QStringLiteral("Unspecified"), std::nullopt)};
    for (const QString &name : names)
        choices.append(choice(name, name));
    return choices;
}
