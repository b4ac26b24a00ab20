#include "support/language_model.h"

#include "base/json.h"

#include <QRegularExpression>

#include <algorithm>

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

// So many shots, which tell the script in its own words.
static QString plan(const QString &script, qsizetype count)
{
    static const QStringList views{"A wide view", "Closer", "From behind", "A detail"};
    static const QStringList moves{"The camera glides forward.", "Everything stirs a little in the wind.",
        "The camera follows slowly.", "The light changes, and the camera holds still."};
    const QStringList sentences = script.split(QRegularExpression(u"(?<=[.!?])\\s+|\n+"_s), Qt::SkipEmptyParts);
    QJsonArray shots;
    for (qsizetype i = 0; i < count && !sentences.isEmpty(); ++i) {
        const qsizetype first = i * sentences.size() / count, end = (i + 1) * sentences.size() / count;
        const QString told = sentences.sliced(first, std::max<qsizetype>(end - first, 1)).join(u' ');
        shots.append(QJsonObject{{"picture", views[i % views.size()] + u": "_s + told}, {"motion", moves[i % moves.size()]}});
    }
    const QString title = script.simplified().remove(u'@').section(u' ', 0, 3).remove(QRegularExpression(u"[.,!?]+$"_s));
    return u"Here is the plan.\n```json\n%1\n```"_s.arg(
        QString::fromUtf8(jsonText(QJsonObject{{"title", title}, {"shots", shots}})));
}

QString languageModelAnswer(const QJsonObject &input)
{
    const QString message = input[u"prompt"].toString();
    const QString rules = input[u"system_prompt"].toString();
    if (rules.startsWith(u"You review"))
        return review(message);
    if (rules.startsWith(u"You plan short films"))
        return plan(message, rules.section(u"Number of shots: "_s, 1).section(u'.', 0, 0).toInt());
    return message.trimmed() + u", in the soft light of early morning, with fine detail and natural colours"_s;
}
