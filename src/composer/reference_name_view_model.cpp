/*
 * Keeps a draft of the name and role of one attached image. begin() fills it from the request and
 * has to come first, as it sets the image that save() renames; label and role then change only
 * here until save() hands them to the composer state.
 */
#include "composer/reference_name_view_model.h"

void ReferenceNameViewModel::begin(const QUuid &assetID)
{
    const GenerationRequest &request = m_state.request();
    const qsizetype position = request.referenceIDs.indexOf(assetID);
    const Asset *asset = m_store.tables().assets.record(assetID);
    // For an image that isn't attached the position is -1, and value() gives an empty binding
    // instead of failing.
    const ReferenceBinding reference = request.orderedReferences().value(position);
    m_assetID = assetID;
    m_title = u"Reference %1"_s.arg(position + 1);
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
    // Setting the same text again is silent, which keeps a field bound to the label from answering
    // its own change.
    if (std::exchange(m_label, label) != label)
        Q_EMIT changed();
}

QString ReferenceNameViewModel::mention() const
{
    return u"Mention as @"_s + ReferenceBinding::handle(m_label);
}

QList<Choice> ReferenceNameViewModel::roles()
{
    // These words are stored as the role itself. The rules for rewriting a prompt compare with
    // "Edit source", so a new wording here would no longer match there.
    static const QStringList names{u"Edit source"_s, u"Subject"_s, u"Character"_s, u"Product"_s, u"Brand"_s, u"Location"_s,
        u"Logo"_s, u"Style"_s, u"Composition"_s, u"Color palette"_s, u"End frame"_s};
    // Which choice is selected is fixed when the list is made, so after a pick the list has to be
    // asked for again.
    const auto choice = [this](const QString &title, const std::optional<QString> &role) {
        return Choice{.title = title,
            .action =
                [=, this] {
                    m_role = role;
                    Q_EMIT changed();
                },
            .selected = m_role == role};
    };
    QList<Choice> choices{choice(u"Unspecified"_s, std::nullopt)};
    for (const QString &name : names)
        choices.append(choice(name, name));
    return choices;
}
