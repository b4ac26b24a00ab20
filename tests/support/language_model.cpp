#include "support/language_model.h"

#include "base/json.h"

static QString review(const QString &message)
{
    const QString prompt = message.section(u'\n', 1).trimmed();
    const QJsonObject good{{"verdict", "A clean picture that can be delivered as it is."}, {"issues", QJsonArray()},
        {"edit_instruction", ""}, {"improved_prompt", ""}};
    const QJsonObject flawed{{"verdict", "Good light and a calm composition, but not ready to deliver yet."},
        {"issues", QJsonArray{"The horizon tilts to the left.", "The far hills show bands of flat colour instead of haze."}},
        {"edit_instruction", "Level the horizon and give the far hills a soft, even haze. Keep everything else unchanged."},
        {"improved_prompt", prompt + u", level horizon, soft haze over the far hills, smooth gradients"_s}};
    return u"```json\n%1\n```"_s.arg(QString::fromUtf8(jsonText(prompt.isEmpty() ? good : flawed)));
}

QString languageModelAnswer(const QJsonObject &input)
{
    const QString message = input[u"prompt"].toString();
    if (input[u"system_prompt"].toString().startsWith(u"You review"))
        return review(message);
    return message.trimmed() + u", in the soft light of early morning, with fine detail and natural colours"_s;
}
