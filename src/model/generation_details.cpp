/*
 * Turns the JSON text kept with a generation back into typed details. The constructor decodes it
 * into ReferenceMetadata, then calls costRecord(), which decodes the same text again into
 * CostMetadata. Where a detail wasn't recorded, an older key or the prompt stands in: varianceIn()
 * recognises the wording that instruction() produces. Text that can't be decoded leads to those
 * same fallbacks, not to an error.
 */
#include "model/generation_details.h"

#include "base/json.h"
#include "base/text.h"
#include "model/shot_angle.h"

#include <QLocale>

namespace {

// Being optional, the fields keep "not recorded" apart from "recorded as empty"; the constructor
// turns to its fallbacks only in the first case.
struct ReferenceMetadata {
    std::optional<QList<ReferenceBinding>> references;
    std::optional<QString> submittedPrompt;
    std::optional<QString> originalPrompt;
    std::optional<QList<PromptImprovement>> improvements;
    std::optional<QString> variation;
    std::optional<QString> shot;
    std::optional<QMap<QString, QString>> options;
};

// Decoded apart from ReferenceMetadata, so that trouble with one of them can't cost the other.
struct CostMetadata {
    std::optional<GenerationCost> cost;
};

} // namespace

template<>
inline constexpr auto describe<ReferenceMetadata> = table("ReferenceMetadata",
    field("references", &ReferenceMetadata::references), field("submittedPrompt", &ReferenceMetadata::submittedPrompt),
    field("originalPrompt", &ReferenceMetadata::originalPrompt), field("improvements", &ReferenceMetadata::improvements),
    field("variation", &ReferenceMetadata::variation), field("shot", &ReferenceMetadata::shot),
    field("options", &ReferenceMetadata::options));
template<>
inline constexpr auto describe<CostMetadata> = table("CostMetadata", field("cost", &CostMetadata::cost));

QString label(Variance variance)
{
    return capitalized(rawText(variance));
}

QString hint(Variance variance)
{
    // The enum's value is the index, so the texts must keep its order: Variance::bold is 2 and
    // picks the third. A new value needs a text here and in instruction(), or the index runs past
    // the end.
    static constexpr const char *texts[] = {"Same composition; small details, light and texture change.",
        "Same subject, setting and style; a new angle or framing.",
        "Same subject and mood; reimagined composition, viewpoint, weather or time of day."};
    return QString::fromLatin1(texts[std::size_t(variance)]);
}

QString instruction(Variance variance)
{
    static constexpr const char *texts[] = {
        "Make a variation of the reference image. Keep its composition, subject and style; vary the small details, the light and "
        "the textures.",
        "Make a clearly different take on the reference image. Keep the same subject, setting and style, but change the camera "
        "angle or framing and rearrange the details, so it is not a copy.",
        "Reimagine the reference image. Keep its subject and mood, but give it a different composition and viewpoint, and change "
        "the weather, the season or the time of day."};
    return QString::fromLatin1(texts[std::size_t(variance)]);
}

static std::optional<Variance> varianceIn(const QString &prompt)
{
    for (const Variance variance : {Variance::subtle, Variance::noticeable, Variance::bold}) {
        // Only the opening has to match, so anything may follow it. No instruction begins with
        // another, so the order of the tests doesn't matter.
        if (prompt.startsWith(instruction(variance)))
            return variance;
    }
    return std::nullopt;
}

static QString plain(double number)
{
    // Negative zero equals 0 too, so it can't show up with a minus sign. The shortest form adds no
    // needless decimals: 45 gives "45" and 2.5 gives "2.5".
    return number == 0 ? u"0"_s : QString::number(number, 'f', QLocale::FloatingPointShortest);
}

static std::optional<QString> cameraPositionOf(const QMap<QString, QString> &options)
{
    const auto round = decimalNumber(options.value(u"horizontal_angle"_s));
    const auto up = decimalNumber(options.value(u"vertical_angle"_s));
    const auto zoom = decimalNumber(options.value(u"zoom"_s));
    // The line needs all three numbers, so a single one that is lacking leaves out the whole
    // position.
    if (!round || !up || !zoom)
        return std::nullopt;
    // The sign becomes a word: -30 reads "30° below eye level", and 0 counts as above.
    return u"%1° round · %2° %3 eye level · distance %4 of 10"_s.arg(
        plain(*round), plain(std::abs(*up)), *up < 0 ? u"below"_s : u"above"_s, plain(*zoom));
}

std::optional<GenerationCost> costRecord(const QString &parametersJSON)
{
    return decodeJsonIfValid<CostMetadata>(parametersJSON.toUtf8()).value_or(CostMetadata()).cost;
}

GenerationDetails::GenerationDetails(const QString &parametersJSON, const QString &prompt)
{
    const QByteArray text = parametersJSON.toUtf8();
    const auto stored = decodeJsonIfValid<ReferenceMetadata>(text).value_or(ReferenceMetadata());
    referenceDetails = stored.references.value_or(referenceDetails);
    submittedPrompt = stored.submittedPrompt;
    // A recorded list wins, even an empty one. A lone original prompt becomes one improvement that
    // has only its `from` set here.
    if (stored.improvements)
        improvements = *stored.improvements;
    else if (stored.originalPrompt)
        improvements = {{.from = *stored.originalPrompt}};
    if (stored.shot)
        shot = stored.shot;
    else if (const ShotAngle *angle = ShotAngle::named(prompt))
        shot = angle->label;
    // A recorded variation decides alone: whatever its text yields, the prompt isn't searched as
    // well.
    variance = stored.variation ? fromRawText<Variance>(*stored.variation) : varianceIn(prompt);
    if (stored.options)
        cameraPosition = cameraPositionOf(*stored.options);
    // The leading :: reaches the free function, which the member of the same name hides in here.
    costRecord = ::costRecord(parametersJSON);
}
