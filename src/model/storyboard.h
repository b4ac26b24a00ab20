#pragma once

#include "base/date.h"
#include "base/fields.h"

#include <QList>
#include <QString>
#include <QUuid>

#include <optional>

// The plan of a film. It holds only what the user decides: what was made for a shot is found by the jobs that name the shot.

struct StoryShot {
    QUuid id;
    QString picture;               // what its still shows
    QString motion;                // what happens from there on
    std::optional<QUuid> stillID;  // an image that the user chose as the still
    std::optional<Date> stillDate; // when
    std::optional<QUuid> clipID;
    std::optional<Date> clipDate;
    bool operator==(const StoryShot &) const = default;
};
template<>
inline constexpr auto describe<StoryShot> = table("StoryShot", field("id", &StoryShot::id), field("picture", &StoryShot::picture),
    field("motion", &StoryShot::motion), field("stillID", &StoryShot::stillID), field("stillDate", &StoryShot::stillDate),
    field("clipID", &StoryShot::clipID), field("clipDate", &StoryShot::clipDate));

struct Storyboard {
    QString script;
    QString style;             // the look of the whole film
    QList<QUuid> referenceIDs; // the saved references that the film's @names mean
    QString imageModel;        // draws the stills; empty: the preselected one
    QString videoModel;        // makes the clips
    QString shape = u"16:9"_s; // the ratio of an ImageFormat
    QString length;            // of the clips, as their model counts it; empty: none chosen
    QList<StoryShot> shots;    // in the order of the film
    bool operator==(const Storyboard &) const = default;
};
template<>
inline constexpr auto describe<Storyboard> = table("Storyboard", field("script", &Storyboard::script),
    field("style", &Storyboard::style), field("referenceIDs", &Storyboard::referenceIDs),
    field("imageModel", &Storyboard::imageModel), field("videoModel", &Storyboard::videoModel),
    field("shape", &Storyboard::shape), field("length", &Storyboard::length), field("shots", &Storyboard::shots));
