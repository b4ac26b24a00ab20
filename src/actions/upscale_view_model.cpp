#include "actions/upscale_view_model.h"

#include "base/text.h"
#include "billing/payment.h"
#include "media/picture.h"
#include "providers/read_model.h"
#include "store/library_store.h"

static const auto panel = u"upscale"_s;
static constexpr QSize largestSent(4096, 4096); // models get no more pixels than that

static QSize sizeOf(const LibraryStore &store, const QUuid &itemID)
{
    const Asset *item = store.tables().assets.record(itemID);
    return item ? QSize(int(item->width), int(item->height)) : QSize();
}

UpscaleViewModel::UpscaleViewModel(
    const Shell &shell, Payment &payment, JobOrders &orders, PanelDrafts &drafts, const QUuid &itemID)
    : ToolPanel(payment, orders, FalCatalog::upscaleTools(), itemID)
    , m_shell(shell)
    , m_payment(payment)
    , m_drafts(drafts)
    , m_size(sizeOf(shell.store, itemID))
{
    const PanelDrafts::Draft draft = drafts.get(panel, itemID);
    setToolID(draft.value(u"tool"_s));
    m_factor = wholeNumber(draft.value(u"factor"_s)).value_or(m_factor);
    connect(&payment.pricing(), &FalPricing::changed, this, &UpscaleViewModel::update);
    readTool();
}

std::optional<FalModel::Setting> UpscaleViewModel::scale() const
{
    const std::optional<FalModel> model = m_shell.catalog.model(toolID());
    if (!model)
        return std::nullopt;
    for (const FalModel::Setting &setting : model->settingList()) {
        if (setting.field == u"upscale_factor" || setting.field == u"scale")
            return setting;
    }
    return std::nullopt;
}

QList<qint64> UpscaleViewModel::offeredFactors() const
{
    QList<qint64> factors;
    const std::optional<FalModel::Setting> setting = scale();
    for (const QString &value : setting ? setting->values : QStringList()) {
        if (const auto factor = wholeNumber(value); factor && *factor >= 1)
            factors.append(*factor);
    }
    return factors;
}

std::optional<qint64> UpscaleViewModel::appliedFactor() const
{
    const QList<qint64> offered = offeredFactors();
    if (offered.isEmpty())
        return std::nullopt;
    return offered.contains(m_factor) ? m_factor : offered.first();
}

std::optional<QSize> UpscaleViewModel::newSize() const
{
    const std::optional<qint64> factor = appliedFactor();
    return factor ? std::optional(fittedInto(m_size, largestSent) * double(*factor)) : std::nullopt;
}

static QString times(qint64 factor)
{
    return QString::number(factor) + u'×';
}

QList<ChipChoice> UpscaleViewModel::factors() const
{
    QList<ChipChoice> choices;
    for (const qint64 factor : offeredFactors())
        choices.append({QString::number(factor), times(factor)});
    return choices;
}

QString UpscaleViewModel::factor() const
{
    const std::optional<qint64> factor = appliedFactor();
    return factor ? QString::number(*factor) : QString();
}

QString UpscaleViewModel::factorText() const
{
    if (m_loading)
        return u"Reading this tool's settings…"_s;
    const QList<qint64> offered = offeredFactors();
    if (offered.isEmpty())
        return u"This tool chooses the size itself"_s;
    return offered.size() == 1 ? u"Enlarges "_s + times(offered.first()) : QString();
}

QString UpscaleViewModel::sizes() const
{
    const auto text = [](QSize size) { return u"%1 × %2"_s.arg(size.width()).arg(size.height()); };
    const std::optional<QSize> made = newSize();
    return text(m_size) + (made ? u"  →  "_s + text(*made) : QString()) + u" pixels"_s;
}

QMap<QString, QString> UpscaleViewModel::options() const
{
    const std::optional<qint64> factor = appliedFactor();
    return factor ? QMap<QString, QString>{{scale()->field, QString::number(*factor)}} : QMap<QString, QString>();
}

void UpscaleViewModel::choose(const QString &toolID)
{
    if (toolID == this->toolID())
        return;
    setToolID(toolID);
    keepDraft();
    readTool();
}

void UpscaleViewModel::setFactor(const QString &factor)
{
    m_factor = wholeNumber(factor).value_or(m_factor);
    keepDraft();
    update();
}

void UpscaleViewModel::upscale()
{
    order(RelationshipType::upscaledFrom, {}, options());
}

void UpscaleViewModel::readTool()
{
    m_reading.request_stop();
    m_reading = std::stop_source();
    m_problem.clear();
    m_loading = !scale();
    if (m_loading)
        read(tool(), m_reading.get_token());
    update();
}

QCoro::Task<> UpscaleViewModel::read(FalListing tool, std::stop_token stop)
{
    const auto [model, failure] = co_await m_whileAlive(readModel(tool, m_payment.providerSession(), stop));
    if (stop.stop_requested())
        co_return; // another tool is being read
    if (model)
        m_shell.catalog.add(*model);
    else
        m_problem = u"Could not read %1's settings: %2"_s.arg(tool.name, failure);
    m_loading = false;
    update();
}

void UpscaleViewModel::keepDraft()
{
    m_drafts.keep(panel, m_itemID, {{u"tool"_s, toolID()}, {u"factor"_s, QString::number(m_factor)}});
}

void UpscaleViewModel::update()
{
    GenerationRequest request{.model = toolID(), .options = options()};
    const FalModel model = m_shell.catalog.model(toolID()).value_or(FalModel{.id = toolID()});
    const std::optional<double> dollars = m_payment.pricing().estimate(request, model, newSize());
    payingWith()->setPurchase({.usd = dollars, .requests = {request}});
    if (const QList<qint64> offered = offeredFactors(); std::exchange(m_factors, offered) != offered)
        Q_EMIT factorsChanged();
    Q_EMIT changed();
}
