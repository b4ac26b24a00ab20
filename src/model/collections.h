#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "model/trash.h"

#include <QByteArray>
#include <QList>
#include <QString>
#include <QUuid>

#include <optional>

// A saved side-by-side comparison.
struct ContactSheet {
    QUuid id;
    std::optional<QUuid> projectID;
    QString title;
    Date createdAt;
    Date updatedAt;
    std::optional<QUuid> comparisonID; // the comparison whose jobs feed the sheet; none if its assets were chosen
    QList<QUuid> assetIDs;
    QList<QUuid> excludedAssetIDs; // assets that its jobs made, but that are kept off the sheet
    std::optional<Date> deletedAt; // set while it is in the Trash

    ContactSheet() = default;
    ContactSheet(std::optional<QUuid> projectID, const QString &title, std::optional<QUuid> comparisonID,
        const QList<QUuid> &assetIDs, Date createdAt);
};
template<>
inline constexpr auto describe<ContactSheet> = table("ContactSheet", field("id", &ContactSheet::id),
    field("projectID", &ContactSheet::projectID), field("title", &ContactSheet::title),
    field("createdAt", &ContactSheet::createdAt), field("updatedAt", &ContactSheet::updatedAt),
    field("comparisonID", &ContactSheet::comparisonID), field("assetIDs", &ContactSheet::assetIDs),
    field("excludedAssetIDs", &ContactSheet::excludedAssetIDs), field("deletedAt", &ContactSheet::deletedAt));

QString contactSheetTitle(const QString &prompt);

// Reference images under a name that prompts call them by.
struct SavedReference {
    QUuid id;
    QString name;
    QString kind;                   // the group under which lists show the reference
    std::optional<QUuid> projectID; // none for a reference that all projects can use
    QList<QUuid> assetIDs;
    QString notes;
    QString subject = u""_s; // what the images show, which the model is told
    Date createdAt;
    Date updatedAt;

    SavedReference() = default;
    SavedReference(const QString &name, const QString &kind, std::optional<QUuid> projectID, const QList<QUuid> &assetIDs,
        const QString &notes, const QString &subject);
};
template<>
inline constexpr auto describe<SavedReference> = table("SavedReference", field("id", &SavedReference::id),
    field("name", &SavedReference::name), field("kind", &SavedReference::kind), field("projectID", &SavedReference::projectID),
    field("assetIDs", &SavedReference::assetIDs), field("notes", &SavedReference::notes),
    field("subject", &SavedReference::subject, Missing::Default), field("createdAt", &SavedReference::createdAt),
    field("updatedAt", &SavedReference::updatedAt));

struct SequenceClip;
struct SequenceSound;
struct Storyboard;
enum class SequenceTransition;

// Clips in order with sounds under them, perhaps planned as a storyboard.
struct ClipSequence {
    QUuid id;
    std::optional<QUuid> projectID;
    QString title;
    Date createdAt;
    Date updatedAt;
    std::optional<Date> deletedAt; // set while it is in the Trash
    QByteArray clipsData = "[]";
    QByteArray soundsData = "[]";
    QString transition = u"cut"_s;
    double clipVolume = 1; // the loudness of the clips' own sound
    std::optional<QUuid> exportedAssetID;
    std::optional<QByteArray> storyboardData;

    ClipSequence() = default;
    ClipSequence(std::optional<QUuid> projectID, const QString &title);

    // What the stored fields hold, with the types of model/sequence.h. A list that can't be read as a whole is empty.
    QList<SequenceClip> clips() const;
    QList<SequenceSound> sounds() const;
    SequenceTransition cut() const;
    // The plan of a storyboard, with the type of model/storyboard.h; none for a plain sequence, and for one that can't be read.
    std::optional<Storyboard> storyboard() const;
    bool isStoryboard() const { return storyboardData.has_value(); }
};
template<>
inline constexpr auto describe<ClipSequence> = table("ClipSequence", field("id", &ClipSequence::id),
    field("projectID", &ClipSequence::projectID), field("title", &ClipSequence::title),
    field("createdAt", &ClipSequence::createdAt), field("updatedAt", &ClipSequence::updatedAt),
    field("deletedAt", &ClipSequence::deletedAt), field("clipsData", &ClipSequence::clipsData),
    field("soundsData", &ClipSequence::soundsData), field("transition", &ClipSequence::transition),
    field("clipVolume", &ClipSequence::clipVolume), field("exportedAssetID", &ClipSequence::exportedAssetID),
    field("storyboardData", &ClipSequence::storyboardData));
