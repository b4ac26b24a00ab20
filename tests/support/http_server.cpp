#include "support/http_server.h"

#include <QMutex>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>
#include <QTimer>

namespace {

QByteArray replyText(const HttpAnswer &answer)
{
    if (!answer.nonsense.isEmpty())
        return answer.nonsense;
    QByteArray text = "HTTP/1.1 " + QByteArray::number(answer.status) + " Scripted\r\n";
    for (const auto &[name, value] : answer.headers)
        text += name + ": " + value + "\r\n";
    text += "Content-Length: " + QByteArray::number(answer.body.size()) + "\r\n\r\n" + answer.body;
    return answer.twice ? text + text : text;
}

void send(const HttpAnswer &answer, QTcpSocket *socket)
{
    QByteArray text = replyText(answer);
    switch (answer.cut) {
    case HttpAnswer::Cut::Nowhere:
        socket->write(text);
        if (!answer.nonsense.isEmpty())
            socket->disconnectFromHost();
        return;
    case HttpAnswer::Cut::BeforeStatus:
        text.clear();
        break;
    case HttpAnswer::Cut::AfterStatus:
        text.truncate(text.indexOf("\r\n") + 2);
        break;
    case HttpAnswer::Cut::InBody:
        text.chop((answer.body.size() + 1) / 2);
        break;
    }
    socket->write(text);
    if (!answer.silent)
        socket->disconnectFromHost();
}

// A request as it arrives.
class Arriving {
public:
    // Reads on, and returns the request once it is whole.
    std::optional<HttpSeen> read(QTcpSocket *socket)
    {
        while (!m_inBody && socket->canReadLine()) {
            const QByteArray line = socket->readLine().trimmed();
            m_inBody = line.isEmpty();
            if (m_seen.method.isEmpty()) {
                const QList<QByteArray> words = line.split(' ');
                const QUrl url = QUrl::fromEncoded(words.value(1));
                m_seen = {.method = words.first(), .path = url.path(), .query = QUrlQuery(url)};
            } else if (!m_inBody) {
                const qsizetype colon = line.indexOf(':');
                m_seen.headers.insert(line.first(colon).toLower(), line.sliced(colon + 1).trimmed());
            }
        }
        const qint64 size = m_seen.headers.value("content-length").toLongLong();
        if (!m_inBody || socket->bytesAvailable() < size)
            return {};
        m_inBody = false;
        m_seen.body = socket->read(size);
        return std::exchange(m_seen, {});
    }

private:
    HttpSeen m_seen;
    bool m_inBody = false;
};

class Server : public QTcpServer {
public:
    explicit Server(HttpServer::Handler handler)
        : m_handler(std::move(handler))
    {
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            connect(socket, &QTcpSocket::readyRead, this, [this, socket, arriving = Arriving()]() mutable {
                if (const auto request = arriving.read(socket))
                    answer(*request, socket);
            });
        });
        listen(0);
    }

    void listen(quint16 port)
    {
        if (!QTcpServer::listen(QHostAddress::LocalHost, port))
            qFatal("The test server can't listen.");
        m_port = serverPort();
    }

    void goAway()
    {
        close();
        for (QTcpSocket *socket : findChildren<QTcpSocket *>())
            socket->abort();
    }

    QList<HttpSeen> seen() const
    {
        const QMutexLocker lock(&m_mutex);
        return m_seen;
    }

    quint16 port() const { return m_port; }

private:
    void answer(const HttpSeen &request, QTcpSocket *socket)
    {
        {
            const QMutexLocker lock(&m_mutex);
            m_seen.append(request);
        }
        const HttpAnswer reply = m_handler(request);
        if (reply.late.count() == 0)
            send(reply, socket);
        else
            QTimer::singleShot(reply.late, socket, [reply, socket] { send(reply, socket); });
    }

    const HttpServer::Handler m_handler;
    std::atomic<quint16> m_port = 0;
    mutable QMutex m_mutex;
    QList<HttpSeen> m_seen;
};

} // namespace

class HttpServer::Thread : public QThread {
public:
    explicit Thread(Handler handler)
        : server(new Server(std::move(handler)))
    {
        server->moveToThread(this);
        connect(this, &QThread::finished, server, &QObject::deleteLater);
        start();
    }

    ~Thread() override
    {
        quit();
        wait();
    }

    template<class Function>
    void run(Function function)
    {
        QMetaObject::invokeMethod(server, function, Qt::BlockingQueuedConnection);
    }

    Server *const server;
};

HttpServer::HttpServer(Handler handler)
    : m_thread(std::make_unique<Thread>(std::move(handler)))
{
}

HttpServer::~HttpServer() = default;

QUrl HttpServer::url(const QString &path) const
{
    QUrl url(u"http://127.0.0.1"_s);
    url.setPort(m_thread->server->port());
    return url.resolved(QUrl(path));
}

QList<HttpSeen> HttpServer::seen() const
{
    return m_thread->server->seen();
}

qsizetype HttpServer::count(const QByteArray &method, const QString &path) const
{
    const auto requests = seen();
    return std::count_if(requests.begin(), requests.end(),
        [&](const HttpSeen &request) { return request.method == method && request.path == path; });
}

void HttpServer::goAway()
{
    m_thread->run([server = m_thread->server] { server->goAway(); });
}

void HttpServer::comeBack()
{
    m_thread->run([server = m_thread->server] { server->listen(server->port()); });
}

HttpAnswer fileAnswer(const HttpSeen &request, const QByteArray &file, const QByteArray &etag)
{
    HttpAnswer answer{.headers = {{"ETag", etag}}, .body = file};
    const QByteArray range = request.headers.value("range");
    if (range.isEmpty() || request.headers.value("if-range") != etag)
        return answer;
    const qint64 from = range.sliced(6).chopped(1).toLongLong(); // bytes=123-
    answer.status = 206;
    answer.headers.append({"Content-Range",
        "bytes " + QByteArray::number(from) + '-' + QByteArray::number(file.size() - 1) + '/' + QByteArray::number(file.size())});
    answer.body = file.sliced(from);
    return answer;
}
