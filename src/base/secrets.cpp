#include "base/secrets.h"

#include "base/next_signal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusPendingReply>
#include <QLibrary>
#include <QMap>
#include <qt6keychain/keychain.h>

namespace {

// QtKeychain's library keeps a session with the keyring service, and would go on with it after that service has restarted.
void forgetSession()
{
    if (const auto forget = QLibrary::resolve(u"secret-1"_s, 0, "secret_service_disconnect"))
        forget();
}

// On Plasma QtKeychain gives KWallet half a second to answer. If that has yet to start and takes longer, QtKeychain uses another
// keyring until the application quits, in which the user's secrets aren't. So the wallet starts here.
QCoro::Task<> startWallet()
{
    const QString version = qEnvironmentVariable("KDE_SESSION_VERSION");
    if (version.isEmpty())
        co_return;
    const auto ask = QDBusMessage::createMethodCall(
        u"org.kde.kwalletd"_s + version, u"/modules/kwalletd"_s + version, u"org.kde.KWallet"_s, u"networkWallet"_s);
    QDBusPendingCallWatcher call(QDBusConnection::sessionBus().asyncCall(ask));
    if (!call.isFinished())
        co_await nextSignal(&call, &QDBusPendingCallWatcher::finished);
}

// The job is deleted after those who await it have read its result.
QCoro::Task<QKeychain::Error> finished(QKeychain::Job *job, QString account)
{
    co_await startWallet();
    forgetSession();
    job->setKey(account);
    job->setAutoDelete(false); // it might be gone before this goes on
    job->start();
    co_await nextSignal(job, &QKeychain::Job::finished);
    job->deleteLater();
    if (job->error() != QKeychain::NoError && job->error() != QKeychain::EntryNotFound)
        qWarning("Keyring: %s", qUtf8Printable(job->errorString()));
    co_return job->error();
}

// When the user doesn't unlock the keyring, reading reports nothing stored, and removing reports success. This asks the
// keyring whether it holds a locked item after all; one that can't be asked in this way reports its failures itself.
QCoro::Task<bool> holdsLocked(QString service, QString account)
{
    qDBusRegisterMetaType<QMap<QString, QString>>();
    auto search = QDBusMessage::createMethodCall(
        u"org.freedesktop.secrets"_s, u"/org/freedesktop/secrets"_s, u"org.freedesktop.Secret.Service"_s, u"SearchItems"_s);
    search.setAutoStartService(false);
    const QMap<QString, QString> attributes{{u"server"_s, service}, {u"user"_s, account}};
    search << QVariant::fromValue(attributes);
    QDBusPendingCallWatcher call(QDBusConnection::sessionBus().asyncCall(search));
    co_await nextSignal(&call, &QDBusPendingCallWatcher::finished);
    const QDBusPendingReply<QList<QDBusObjectPath>, QList<QDBusObjectPath>> unlockedAndLocked = call;
    co_return unlockedAndLocked.isValid() && !unlockedAndLocked.argumentAt<1>().isEmpty();
}

// What failed has started any keyring that can be started, so one that isn't on the bus now doesn't exist.
QCoro::Task<> fail(const char *what, int status)
{
    const QString bus = u"org.freedesktop.DBus"_s;
    const auto list = QDBusMessage::createMethodCall(bus, u"/org/freedesktop/DBus"_s, bus, u"ListNames"_s);
    QDBusPendingCallWatcher call(QDBusConnection::sessionBus().asyncCall(list));
    if (!call.isFinished())
        co_await nextSignal(&call, &QDBusPendingCallWatcher::finished);
    const QDBusPendingReply<QStringList> names = call;
    const auto isKeyring = [](const QString &name) {
        return name == u"org.freedesktop.secrets" || name.startsWith(u"org.kde.kwalletd");
    };
    const QString message = u"%1 (%2)."_s.arg(QLatin1String(what)).arg(status);
    if (!names.isValid() || std::ranges::none_of(names.value(), isKeyring))
        throw NoKeyring(message);
    throw PeloraError(message);
}

class Keyring : public SecretStore {
public:
    Keyring(const QString &service, const std::function<QCoro::Task<>()> &mayAsk)
        : m_service(service)
        , m_mayAsk(mayAsk)
    {
    }

    QCoro::Task<std::optional<QString>> read(QString account) override
    {
        const QString service = m_service;
        if (m_mayAsk)
            co_await m_mayAsk();
        auto *job = new QKeychain::ReadPasswordJob(service);
        QKeychain::Error status = co_await finished(job, account);
        if (status == QKeychain::NoError)
            co_return job->textData();
        if (status == QKeychain::EntryNotFound) {
            const bool locked = co_await holdsLocked(service, account);
            if (!locked)
                co_return std::nullopt;
            status = QKeychain::AccessDeniedByUser;
        }
        co_await fail("Keyring access failed", status);
        co_return std::nullopt;
    }

    QCoro::Task<> write(QString account, QString value) override
    {
        auto *job = new QKeychain::WritePasswordJob(m_service);
        job->setTextData(value);
        const QKeychain::Error status = co_await finished(job, account);
        if (status != QKeychain::NoError)
            co_await fail("Keyring save failed", status);
    }

    QCoro::Task<> remove(QString account) override
    {
        const QString service = m_service;
        QKeychain::Error status = co_await finished(new QKeychain::DeletePasswordJob(service), account);
        if (status == QKeychain::NoError || status == QKeychain::EntryNotFound) {
            const bool locked = co_await holdsLocked(service, account);
            if (!locked)
                co_return;
            status = QKeychain::AccessDeniedByUser;
        }
        co_await fail("Keyring removal failed", status);
    }

private:
    const QString m_service;
    const std::function<QCoro::Task<>()> m_mayAsk;
};

class NoStore : public SecretStore {
public:
    QCoro::Task<std::optional<QString>> read(QString) override { throw NoKeyring(QString()); }
    QCoro::Task<> write(QString, QString) override { throw NoKeyring(QString()); }
    QCoro::Task<> remove(QString) override { throw NoKeyring(QString()); }
};

} // namespace

std::unique_ptr<SecretStore> keyringStore(const QString &service, const std::function<QCoro::Task<>()> &mayAsk)
{
    return std::make_unique<Keyring>(service, mayAsk);
}

Secrets::Secrets(std::unique_ptr<SecretStore> store, const QStringList &accounts, QObject *parent)
    : QObject(parent)
    , m_store(store ? std::move(store) : std::make_unique<NoStore>())
{
    for (const QString &account : accounts)
        m_answers.insert(account, {std::nullopt, u"The keyring has not answered yet."_s});
    load();
}

QCoro::Task<> Secrets::load()
{
    m_loading = true;
    const QStringList accounts = m_answers.keys();
    QString failure; // a user who has declined to unlock the keyring isn't asked again for the next account
    for (const QString &account : accounts) {
        if (!m_answers.value(account).isOpen())
            continue;
        Answer answer{.failure = failure};
        try {
            if (failure.isEmpty())
                answer.value = co_await m_whileAlive(m_store->read(account));
        } catch (const NoKeyring &) {
            answer.noKeyring = true;
        } catch (const PeloraError &error) {
            answer.failure = failure = error.message();
        }
        // Saved meanwhile: the keyring may have answered before that.
        if (m_answers.value(account).isOpen())
            remember(account, answer);
    }
    m_loading = false;
    Q_EMIT loaded();
}

QCoro::Task<> Secrets::ready()
{
    if (!m_loading)
        load();
    if (m_loading)
        co_await nextSignal(this, &Secrets::loaded);
}

std::optional<QString> Secrets::read(const QString &account) const
{
    const Answer answer = m_answers.value(account);
    if (!answer.failure.isEmpty())
        throw PeloraError(answer.failure);
    return answer.value;
}

bool Secrets::hasKeyring(const QString &account) const
{
    return !m_answers.value(account).noKeyring;
}

QCoro::Task<> Secrets::save(QString account, QString value)
{
    Answer answer;
    value = value.trimmed();
    try {
        if (value.isEmpty()) {
            co_await m_whileAlive(m_store->remove(account));
        } else {
            answer.value = value;
            co_await m_whileAlive(m_store->write(account, value));
        }
    } catch (const NoKeyring &) {
        answer.noKeyring = true;
    }
    remember(account, answer);
}

void Secrets::remember(const QString &account, const Answer &answer)
{
    Answer &known = m_answers[account];
    if (known == answer)
        return;
    known = answer;
    Q_EMIT changed(account);
}
