/*
 * Plays a credit service in memory. Requests to both servers go through one function that names
 * the step, checks the token, does the work under the mutex and then lets a test alter the answer.
 * A submitted operation reserves credits, each status request moves it on, and its end charges or
 * releases them. Tests steer all this through setters that take the same mutex, since requests are
 * answered on other threads.
 */
#include "support/stand_in_gateway.h"

#include "base/json.h"

using Step = StandInGateway::Step;

static HttpAnswer json(const QJsonObject &body, int status = 200)
{
    return {.status = status, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

static HttpAnswer refusal(int status, const char *error)
{
    return json({{"error", error}}, status);
}

// Fixed paths are looked up whole; those with an id in them are told by their start and, where
// needed, their end. So a GET of /v1/operations/op-3 is Status, and a POST to
// /v1/operations/op-3/cancel is Cancel. No match gives nullopt, which becomes a 404.
static std::optional<Step> stepOf(const HttpSeen &request)
{
    static const QHash<QString, Step> fixed{{"GET /v1/me", Step::Account}, {"GET /v1/credit-packs", Step::Packs},
        {"POST /v1/prices", Step::Prices}, {"POST /v1/uploads", Step::Upload}, {"POST /v1/images", Step::Submit},
        {"POST /v1/interpret", Step::Interpret}, {"POST /v1/auth/start", Step::Mail}, {"POST /v1/auth/exchange", Step::Exchange},
        {"POST /v1/auth/sign-out", Step::SignOut}, {"POST /v1/checkout", Step::Checkout},
        {"POST /v1/subscribe", Step::Subscribe}};
    const QString line = QString::fromLatin1(request.method) + u' ' + request.path;
    if (fixed.contains(line))
        return fixed.value(line);
    if (line.startsWith(u"POST /v1/devices/") && line.endsWith(u"/revoke"))
        return Step::Revoke;
    if (line.startsWith(u"GET /v1/operations/"))
        return Step::Status;
    if (line.startsWith(u"POST /v1/operations/") && line.endsWith(u"/cancel"))
        return Step::Cancel;
    return line.startsWith(u"GET /v1/files/") ? std::optional(Step::Download) : std::nullopt;
}

// An "uncertain" operation is not under way, although its credits are still reserved: looking at
// it doesn't change it.
static bool isUnderWay(const StandInGateway::Operation &operation)
{
    return operation.state == u"queued" || operation.state == u"running";
}

// The servers are declared last in the class, so whatever their callbacks use is built before them
// and destroyed after them. Keep that order when adding members.
StandInGateway::StandInGateway(Model model)
    : m_model(std::move(model))
    , m_files([this](const HttpSeen &request) { return answer(request, true); })
    , m_server([this](const HttpSeen &request) { return answer(request, false); })
{
    setAccount(token(), 1000 * credit);
}

QString StandInGateway::address() const
{
    // Without the path, so that callers can append their own.
    return m_server.url().adjusted(QUrl::RemovePath).toString();
}

void StandInGateway::setAccount(const QString &token, qint64 balance, const QStringList &features)
{
    const QMutexLocker lock(&m_mutex);
    // Setting an account again replaces its balance and features but keeps its email, which
    // sign-in by mail searches for.
    const QString known = m_accounts.value(token).email;
    m_accounts.insert(token, {balance, features, known.isEmpty() ? u"you@example.com"_s : known});
    // The token is added as a device only if it isn't one yet. After expire(), calling this again
    // therefore lets the token back in.
    if (std::ranges::find(m_devices, token, &Device::token) == m_devices.end())
        m_devices.append({token, token, u"Studio"_s});
}

void StandInGateway::describeAccounts(const QJsonObject &members)
{
    const QMutexLocker lock(&m_mutex);
    m_accountMembers = members;
}

void StandInGateway::describePacks(const QJsonObject &members)
{
    const QMutexLocker lock(&m_mutex);
    m_packMembers = members;
}

QString StandInGateway::mailedLink() const
{
    const QMutexLocker lock(&m_mutex);
    return u"pelora://auth?code="_s + m_codes.value(m_codes.size() - 1);
}

void StandInGateway::signInElsewhere(const QString &computer)
{
    const QMutexLocker lock(&m_mutex);
    // The new device has a random token but belongs to the same account, so it is listed there and
    // can be revoked by itself.
    m_devices.append({uuidText(QUuid::createUuid()), token(), computer});
}

void StandInGateway::expire(const QString &token)
{
    const QMutexLocker lock(&m_mutex);
    // Only the device goes. The account keeps its balance and operations, and requests with this
    // token get a 401.
    m_devices.removeIf([&](const Device &device) { return device.token == token; });
}

void StandInGateway::pay(const QUrl &page)
{
    const QMutexLocker lock(&m_mutex);
    // The path ends in the index that checkout() put there: "/2" is the third purchase.
    const int number = page.path().section(u'/', 1).toInt();
    // The exchange marks the purchase as paid and tells whether it already was, so paying the same
    // page twice adds the credits once.
    if (number < m_purchases.size() && !std::exchange(m_purchases[number].paid, true))
        m_accounts[m_purchases[number].account].balance += m_purchases[number].microcredits;
}

void StandInGateway::setPrice(const QString &model, const QJsonValue &price)
{
    const QMutexLocker lock(&m_mutex);
    // A null is stored like a price. It differs from having no entry, which means the default
    // price.
    m_prices.insert(model, price);
}

void StandInGateway::interpretAs(const QJsonValue &action)
{
    const QMutexLocker lock(&m_mutex);
    m_action = action;
}

void StandInGateway::holdAt(const QString &state)
{
    const QMutexLocker lock(&m_mutex);
    m_heldAt = state;
}

void StandInGateway::endAs(const QString &state, const std::optional<QString> &failure)
{
    const QMutexLocker lock(&m_mutex);
    m_end = state;
    m_failure = failure;
}

void StandInGateway::settle(const QString &id, const QString &state)
{
    const QMutexLocker lock(&m_mutex);
    for (Operation &operation : m_operations) {
        // Reserved credits mark what can still be settled: queued, running and uncertain
        // operations. Ended ones have released theirs, so a second call can't charge again.
        if (operation.id == id && operation.reserved > 0)
            end(operation, state, {});
    }
}

void StandInGateway::onAnswer(std::function<void(Step, HttpAnswer &)> spoil)
{
    const QMutexLocker lock(&m_mutex);
    // Shared, so that an answer in progress can keep its function alive while a test replaces it.
    m_spoil = std::make_shared<std::function<void(Step, HttpAnswer &)>>(std::move(spoil));
}

QList<StandInGateway::Operation> StandInGateway::operations() const
{
    const QMutexLocker lock(&m_mutex);
    return m_operations;
}

int StandInGateway::charges() const
{
    // An operation that completed at a price of 0 is not counted. The list is a copy, so counting
    // needs no lock.
    return int(std::ranges::count_if(operations(), [](const Operation &operation) { return operation.charged > 0; }));
}

qint64 StandInGateway::spent() const
{
    qint64 sum = 0;
    for (const Operation &operation : operations())
        sum += operation.charged;
    return sum;
}

// Also called by account() and submit() while the mutex is held, and operations() locks it again.
// That is why the mutex is recursive.
qint64 StandInGateway::held(const QString &token) const
{
    qint64 sum = 0;
    for (const Operation &operation : operations())
        sum += operation.token == token ? operation.reserved : 0;
    return sum;
}

QByteArray StandInGateway::uploaded(const QString &address) const
{
    const QMutexLocker lock(&m_mutex);
    // The address is the full URL that the upload was answered with; an unknown one gives no
    // bytes.
    return m_uploads.value(address);
}

void StandInGateway::serveFilesElsewhere()
{
    const QMutexLocker lock(&m_mutex);
    m_filesElsewhere = true;
}

bool StandInGateway::tokenLeaked() const
{
    // Looks only at requests that reached the second server, so it stays false until files are
    // fetched from there.
    return std::ranges::any_of(m_files.seen(), [](const HttpSeen &request) { return request.headers.contains("authorization"); });
}

// Everything is done before the answer goes out, so that a spoilt answer finds the gateway as a lost one would.
HttpAnswer StandInGateway::answer(const HttpSeen &request, bool elsewhere)
{
    const std::optional<Step> step = stepOf(request);
    // The second origin has nothing but files; every other step is a 404 there.
    if (!step || (elsewhere && step != Step::Download))
        return refusal(404, "There is no such path.");
    QMutexLocker lock(&m_mutex);
    // Takes what follows "Bearer ": "Bearer abc" gives "abc", and a missing header gives an empty
    // token.
    const QString token = QString::fromUtf8(request.headers.value("authorization")).section(u"Bearer "_s, 1);
    const auto device = std::ranges::find(m_devices, token, &Device::token);
    // Stands unless a branch below replaces it, so a new step needs a signed-in device by default.
    HttpAnswer answer = refusal(401, "Sign in again.");
    // Signing in can't require a token. Below, files from the second origin and prices asked
    // without a token are allowed too. For a known device the account is passed on, not the token
    // that was sent.
    if (step == Step::Mail || step == Step::Exchange)
        answer = answerSignIn(*step, request);
    else if (elsewhere || (step == Step::Prices && token.isEmpty()) || device != m_devices.end())
        answer = answerAllowed(*step, request, device == m_devices.end() ? token : device->account);
    const auto spoil = m_spoil;
    // The function runs unlocked. If it waited for a thread that uses the gateway, holding the
    // mutex here would block both.
    lock.unlock();
    if (spoil && *spoil)
        (*spoil)(*step, answer);
    return answer;
}

HttpAnswer StandInGateway::answerSignIn(Step step, const HttpSeen &request)
{
    const QJsonValue body = parseJson(request.body);
    if (step == Step::Mail) {
        const QString email = body[u"email"].toString();
        const auto found = std::ranges::find_if(m_accounts, [&](const Account &each) { return each.email == email; });
        // An unknown address becomes the key of its own new account. The key is read before the
        // insert below, which may invalidate the iterator. Both lists grow together, so a code and
        // its account share an index.
        m_codeAccounts.append(found == m_accounts.end() ? email : found.key());
        m_codes.append(uuidText(QUuid::createUuid()));
        if (found == m_accounts.end())
            m_accounts.insert(email, {0, {}, email});
        return json({{"sent", true}});
    }
    const qsizetype code = m_codes.indexOf(body[u"code"].toString());
    if (code < 0)
        return refusal(400, "This sign-in link has been used, or is too old.");
    // Cleared, not removed, as removal would shift the codes against their accounts.
    m_codes[code].clear();
    // Each exchange makes a new token, so one computer can be signed out without the others.
    m_devices.append({uuidText(QUuid::createUuid()), m_codeAccounts[code], body[u"device"].toString()});
    return json({{"token", m_devices.last().token}, {"email", m_accounts.value(m_codeAccounts[code]).email}});
}

QJsonObject StandInGateway::packs() const
{
    const QJsonObject pack{
        {"id", "small"}, {"title", "500 credits"}, {"microcredits", 500 * credit}, {"price_minor", 500}, {"currency", "USD"}};
    QJsonObject offer{{"packs", QJsonArray{pack}}, {"test_mode", true}};
    // Described members are added to the offer or replace its own. Describing "packs" replaces the
    // whole list, and checkout() then sells from the new one.
    for (auto member = m_packMembers.begin(); member != m_packMembers.end(); ++member)
        offer.insert(member.key(), member.value());
    return offer;
}

HttpAnswer StandInGateway::checkout(const HttpSeen &request, const QString &account)
{
    const QString key = QString::fromUtf8(request.headers.value("idempotency-key"));
    const QString id = parseJson(request.body)[u"pack_id"].toString();
    qint64 microcredits = 0;
    // The amount comes from the offer, not from the request. If no pack has the id, it stays 0.
    for (const QJsonValue &pack : packs()[u"packs"].toArray()) {
        if (pack[u"id"] == id)
            microcredits = pack[u"microcredits"].toInteger();
    }
    // A repeated key finds the earlier purchase and gets the same page, so a retry can't lead to a
    // second payment.
    auto purchase = std::ranges::find(m_purchases, key, &Purchase::key);
    if (purchase == m_purchases.end())
        purchase = m_purchases.insert(purchase, {key, account, microcredits});
    // The index in the page is how pay() finds the purchase, so purchases must never be removed or
    // reordered.
    const QString page = u"https://%1/%2"_s.arg(checkoutHosts().last()).arg(purchase - m_purchases.begin());
    return json({{"checkout_url", page}});
}

HttpAnswer StandInGateway::answerAllowed(Step step, const HttpSeen &request, const QString &token)
{
    // Here "token" is the key of the account and "sent" the token of the device. They differ for
    // anyone who signed in by mail.
    const QString sent = QString::fromUtf8(request.headers.value("authorization")).section(u"Bearer "_s, 1);
    switch (step) {
    case Step::Account:
        return account(token, sent);
    case Step::Packs:
        return json(packs());
    case Step::SignOut:
        // Signs out the asking device alone, whereas Revoke removes the one named in the path.
        m_devices.removeIf([&](const Device &device) { return device.token == sent; });
        return json({{"signed_out", true}});
    case Step::Revoke:
        // The path starts with a slash, so section 0 is empty and section 3 of
        // /v1/devices/7/revoke is "7".
        m_devices.removeIf([id = request.path.section(u'/', 3, 3)](const Device &device) { return device.id == id; });
        return json({{"revoked", true}});
    case Step::Checkout:
    case Step::Subscribe:
        return checkout(request, token);
    case Step::Prices: {
        QJsonObject prices;
        for (const QString &model : fromJson<QStringList>(parseJson(request.body)[u"models"])) {
            // Models that credits can't pay for are left out of the reply, not sent as null.
            if (!priceOf(model).isNull())
                prices.insert(model, priceOf(model));
        }
        return json({{"prices", prices}});
    }
    case Step::Upload: {
        // Uploads are never removed, so their count is an unused number: 0 for the first.
        const QString url = address() + u"/v1/uploads/%1"_s.arg(m_uploads.size());
        m_uploads.insert(url, request.body);
        return json({{"url", url}});
    }
    case Step::Submit:
    case Step::Interpret:
        return submit(step, request, token);
    case Step::Download:
        return download(request);
    case Step::Mail:
    case Step::Exchange:
    case Step::Status:
    case Step::Cancel:
        // Status and Cancel go on below, as both need the operation. Mail and Exchange were
        // answered before this method.
        break;
    }

    const QString id = request.path.section(u'/', 3, 3);
    // An operation of another account gets the same 404 as one that doesn't exist.
    const auto found = std::ranges::find(m_operations, id, &Operation::id);
    if (found == m_operations.end() || found->token != token)
        return refusal(404, "There is no such operation.");
    if (step == Step::Cancel) {
        found->cancelAsked = true;
        // A queued operation fails at once and releases its credits. A running one only notes the
        // wish and goes on to its end.
        if (found->state == u"queued")
            end(*found, u"failed"_s, u"Cancelled."_s);
    } else if (isUnderWay(*found) && found->state != m_heldAt) {
        // One step for each look: the submission says "queued", the first look "running" and the
        // second the final state. Holding at "queued" or "running" stops it there, as the check
        // comes before the step.
        if (found->state == u"queued")
            found->state = u"running"_s;
        else
            end(*found, m_end, m_failure);
    }
    return described(*found);
}

HttpAnswer StandInGateway::account(const QString &id, const QString &token) const
{
    const Account account = m_accounts.value(id);
    // Reserved credits still count as purchased but not as available: with 1,000 credits and one
    // operation of 4 under way, 996 are available.
    const QJsonObject credits{
        {"included", 0}, {"purchased", account.balance}, {"reserved", held(id)}, {"available", account.balance - held(id)}};
    QJsonArray devices;
    for (const Device &device : m_devices) {
        // All devices of the account are listed; the one whose token was sent is marked as
        // current.
        if (device.account == id) {
            devices.append(QJsonObject{{"id", device.id}, {"name", device.name}, {"created", 1.8e9}, {"last_seen", 1.8e9},
                {"current", device.token == token}});
        }
    }
    QJsonObject body{{"email", account.email}, {"plan", "free"}, {"plan_status", "active"}, {"renews", false},
        {"features", toJson(account.features)}, {"credits", credits}, {"plans", QJsonArray()}, {"devices", devices}};
    // Goes last, so that described members win over the ones above.
    for (auto member = m_accountMembers.begin(); member != m_accountMembers.end(); ++member)
        body.insert(member.key(), member.value());
    return json(body);
}

QJsonValue StandInGateway::priceOf(const QString &model) const
{
    // Prices are sent in whole credits: 4,000,000 / 1,000,000 = 4 by default. A stored null is
    // returned as it is.
    return m_prices.value(model, QJsonObject{{"credits", price / credit}});
}

HttpAnswer StandInGateway::submit(Step step, const HttpSeen &request, const QString &token)
{
    const QString key = QString::fromUtf8(request.headers.value("idempotency-key"));
    if (key.isEmpty())
        return refusal(400, "An Idempotency-Key is required.");
    // A retry with the same key gets the earlier operation as it stands, without moving it on or
    // reserving again. This comes before the checks of price and balance, so a retry still
    // succeeds when the first try took the last credits.
    for (const Operation &earlier : std::as_const(m_operations)) {
        if (earlier.token == token && earlier.key == key)
            return described(earlier);
    }

    const QJsonValue body = parseJson(request.body);
    // Operations are never removed, so their count gives unique ids: op-0, op-1 and so on. For an
    // interpretation the whole body is the input.
    Operation operation{.id = u"op-%1"_s.arg(m_operations.size()),
        .token = token,
        .key = key,
        .feature = QString::fromUtf8(request.headers.value("x-pelora-feature")),
        .model = body[u"model"].toString(),
        .input = (step == Step::Interpret ? body : body[u"input"]).toObject(),
        .state = u"queued"_s};
    const QJsonValue cost = priceOf(operation.model);
    if (cost.isNull())
        return refusal(422, "Credits cannot pay for this model yet.");
    // In microcredits: 2 images at 4 credits reserve 2 x 4 x 1,000,000 = 8,000,000. Without
    // num_images it counts as one.
    operation.reserved = cost[u"credits"].toInteger() * credit * operation.input.value(u"num_images").toInt(1);
    // Compares with what is left after other reservations: with 10 credits and 8 held, a price of
    // 4 is refused and a price of 2 passes. A refused request isn't stored, so its key can be used
    // again.
    if (operation.reserved > m_accounts.value(token).balance - held(token))
        return refusal(402, "Insufficient Pelora Credits.");
    m_operations.append(operation);
    return described(operation);
}

void StandInGateway::end(Operation &operation, const QString &state, const std::optional<QString> &failure)
{
    operation.state = state;
    operation.failure = failure;
    // Only "complete" yields a result and costs anything. The model runs here, with the mutex
    // held, so other requests wait for it.
    if (state == u"complete") {
        if (operation.model.isEmpty())
            operation.action = m_action;
        else
            operation.outputs = m_model(operation.model, operation.input);
        // Must come before the reservation is cleared below, since the charge is taken from it.
        operation.charged = operation.reserved;
        m_accounts[operation.token].balance -= operation.charged;
    }
    // An uncertain operation keeps its reservation and is not charged, which leaves it for
    // settle() to decide.
    if (state != u"uncertain")
        operation.reserved = 0;
}

HttpAnswer StandInGateway::described(const Operation &operation) const
{
    QJsonObject reply{{"id", operation.id}, {"kind", "image"}, {"state", operation.state}, {"reserved", operation.reserved},
        {"charged", operation.charged}, {"failure", toJson(operation.failure)}};
    QJsonArray images;
    for (const ModelOutput &output : operation.outputs) {
        // The number of images so far is the index of this output, and download() reads it back
        // from the path.
        const QString path = u"/v1/files/%1/%2"_s.arg(operation.id).arg(images.size());
        // The origin is chosen for each reply, so serveFilesElsewhere() also moves the files of
        // operations that have already ended.
        QJsonObject image{{"url", (m_filesElsewhere ? m_files : m_server).url(path).toString()}};
        if (!output.label.isEmpty())
            image.insert(u"label", output.label);
        images.append(image);
    }
    // A result is sent only once the operation is complete. The order matters: an interpretation
    // has no outputs, and a text answer is told by its first output; whatever remains is sent as
    // images.
    if (operation.state == u"complete" && operation.model.isEmpty())
        reply.insert(u"result", QJsonObject{{"action", operation.action}});
    else if (operation.state == u"complete" && !operation.outputs.isEmpty() && operation.outputs.first().isAnswer())
        reply.insert(u"result", QJsonObject{{"output", QString::fromUtf8(operation.outputs.first().bytes)}});
    else if (operation.state == u"complete")
        reply.insert(u"result", QJsonObject{{"images", images}, {"seed", 42}});
    return json(reply);
}

HttpAnswer StandInGateway::download(const HttpSeen &request) const
{
    const auto found = std::ranges::find(m_operations, request.path.section(u'/', 3, 3), &Operation::id);
    if (found == m_operations.end())
        return refusal(404, "There is no such file.");
    // In /v1/files/op-0/1, section 3 is the operation and section 4 the output. An index past the
    // end gives an empty output, not a crash.
    const ModelOutput output = found->outputs.value(request.path.section(u'/', 4).toInt());
    HttpAnswer answer = fileAnswer(request, output.bytes, "\"result\"");
    answer.headers.append({"Content-Type", output.contentType});
    return answer;
}
