#include "actions/generate_choices.h"

#include "model/image_format.h"

static const auto optionPrefix = u"option."_s;
static const auto whatItShows = u" What it shows: "_s;

GenerateChoices::GenerateChoices(const PanelDrafts::Draft &draft)
    : model(draft.value(u"model"_s))
    , text(draft.value(u"text"_s))
    , notes(draft.value(u"notes"_s))
    , improvements(decodeJsonIfValid<QList<PromptImprovement>>(draft.value(u"improvements"_s).toUtf8())
                       .value_or(QList<PromptImprovement>()))
    , confine(draft.value(u"confine"_s, u"true"_s) == u"true")
    , count(wholeNumber(draft.value(u"count"_s)).value_or(1))
    , shape(draft.value(u"shape"_s))
    , difference(fromRawText<Variance>(draft.value(u"difference"_s)).value_or(Variance::noticeable))
{
    for (const auto &[key, value] : draft.asKeyValueRange()) {
        if (key.startsWith(optionPrefix))
            options.insert(key.sliced(optionPrefix.size()), value);
    }
}

PanelDrafts::Draft GenerateChoices::draft() const
{
    PanelDrafts::Draft draft{{u"model"_s, model}, {u"text"_s, text}, {u"notes"_s, notes},
        {u"confine"_s, confine ? u"true"_s : u"false"_s}, {u"count"_s, QString::number(count)}, {u"shape"_s, shape},
        {u"difference"_s, rawText(difference)}};
    if (!improvements.isEmpty())
        draft.insert(u"improvements"_s, QString::fromUtf8(encodeJson(improvements)));
    for (const auto &[field, value] : options.asKeyValueRange())
        draft.insert(optionPrefix + field, value);
    return draft;
}

bool offersShape(const FalModel &model, const QString &size)
{
    const ImageFormat *format = ImageFormat::find(size);
    return format && model.sizing.kind == FalModel::Sizing::Kind::aspect && model.sizing.values.contains(format->ratio);
}

void startFrom(GenerationRequest &request, const Asset &item, const ModelOption &model)
{
    request.referenceIDs = {item.id};
    for (ReferenceBinding &binding : *request.referenceBindings)
        binding.assetID = item.id;
    const ImageFormat *format = ImageFormat::closest(item.width, item.height, {model});
    request.size = format ? format->size : GenerationRequest().size;
}

GenerationRequest GenerateChoices::request(
    GenerateKind kind, const Asset &item, const FalModel &model, const QList<MarkupBox> &boxes, bool creditsPay) const
{
    const GenerateKindInfo &info = GenerateKindInfo::of(kind);
    const ModelOption option = model.option();
    GenerationRequest request{.model = model.id, .prompt = text.trimmed(), .relationship = info.relationship};
    request.referenceBindings = {{.label = u"Reference1"_s, .role = info.role}};
    startFrom(request, item, option);
    if (!improvements.isEmpty())
        request.improvements = improvements;

    switch (kind) {
    case GenerateKind::edit:
        if (!boxes.isEmpty()) {
            request.markup = boxes;
            request.confineToMarks = confine ? std::nullopt : std::optional(false);
        }
        break;
    case GenerateKind::animate:
        if (offersShape(model, shape)) {
            request.size = shape;
            request.shapeChosen = true;
        }
        break;
    case GenerateKind::variation:
        request.prompt = instruction(difference) + (hasText() ? whatItShows + request.prompt : QString());
        request.variance = rawText(difference);
        request.count = std::max<qint64>(1, std::min(count, option.maxCount));
        break;
    case GenerateKind::extend:
        break;
    }

    QMap<QString, QString> taken;
    for (const FalModel::Setting &setting : model.settingList()) {
        if (const auto value = options.find(setting.field); value != options.end() && setting.allows(*value))
            taken.insert(setting.field, *value);
    }
    if (!taken.isEmpty())
        request.options = taken;
    return creditsPay ? request.forModel(model.id, &model, true) : request;
}

QString GenerateChoices::descriptionOf(const QString &prompt, const GenerationDetails &details)
{
    if (details.shot)
        return {}; // it tells where the camera stood
    for (const Variance variance : {Variance::subtle, Variance::noticeable, Variance::bold}) {
        if (prompt.startsWith(instruction(variance)))
            return prompt.section(whatItShows, 1);
    }
    return prompt;
}

QString GenerateChoices::notesOf(const QList<MarkupBox> &boxes)
{
    QStringList notes;
    for (const MarkupBox &box : boxes) {
        if (!box.note.trimmed().isEmpty())
            notes.append(box.note);
    }
    return notes.join(u". "_s);
}

void GenerateChoices::followNotes(const QList<MarkupBox> &boxes)
{
    if (!hasText() || (text == notes && !boxes.isEmpty()))
        text = notes = notesOf(boxes);
}
