/*
 * Holds the camera angles of a shot set and writes the prompt for each. The way back works on the
 * text alone: named finds the angle from the fixed beginning and the wording after it, so both
 * directions depend on the same strings.
 */
#include "model/shot_angle.h"

// Generations keep their prompts, and are recognised by this beginning.
static const auto beginning = u"Show the same subject and scene as @Reference1 from "_s;

QString ShotAngle::prompt() const
{
    return beginning + direction
        + u". Treat the reference as a photograph of a real scene that stays exactly as it is: nothing in it changes, moves, "
          "multiplies or disappears, and nothing is added. Only the camera moves. What the new position reveals follows from the "
          "scene as it stands; anything that was hidden continues what is already there. Keep the subject's identity, "
          "proportions, materials, colours, lighting and visual style exactly consistent."_s;
}

// When a direction is reworded, its old text has to go into the second wording, or prompts already
// kept are no longer recognised. The list is static, so the pointers that named returns stay
// valid.
const QList<ShotAngle> &ShotAngle::all()
{
    static const QList<ShotAngle> angles{
        {"Front", "a straight-on front view at eye level", {}, 0, 0, 5},
        {"Three-quarter", "a three-quarter view, with the camera moved about 45 degrees round to one side",
            "a three-quarter view, turned about 45 degrees", 45, 0, 5},
        {"Profile", "a side profile view", {}, 90, 0, 5},
        {"Back", "a view from directly behind", {}, 180, 0, 5},
        {"Low angle", "a low camera angle looking slightly up, with the subject resting where it was",
            "a low camera angle looking up", 0, -30, 5},
        {"High angle", "a high camera angle looking down", {}, 0, 60, 5},
        {"Close-up", "a tight close-up on the main subject", {}, 0, 0, 8.5},
        {"Wide", "a wider shot from further back, with more of the same background around the subject",
            "a wide establishing shot that shows more of the surroundings", 0, 0, 1},
    };
    return angles;
}

const ShotAngle *ShotAngle::named(const QString &prompt)
{
    if (!prompt.startsWith(beginning))
        return nullptr;
    // The full stop and space are part of the match, so a wording that is only the start of a
    // longer one doesn't count.
    const auto says = [&](const QString &wording) { return prompt.contains("from " + wording + ". "); };
    for (const ShotAngle &angle : all()) {
        if (says(angle.direction) || (angle.earlier && says(*angle.earlier)))
            return &angle;
    }
    return nullptr;
}
