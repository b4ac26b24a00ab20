#include "support/http_server.h"

#include <QAbstractHttpServer>
#include <QHttpServerRequest>
#include <QMetaEnum>
#include <QMutex>
#include <QPointer>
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

class Server : public QAbstractHttpServer {
public:
    explicit Server(HttpServer::Handler handler)
        : m_handler(std::move(handler))
    {
        listen(0);
    }

    void listen(quint16 port)
    {
        m_port = QAbstractHttpServer::listen(QHostAddress::LocalHost, port);
        if (!m_port)
            qFatal("The test server can't listen.");
    }

    void close()
    {
        for (QTcpServer *server : servers()) {
            for (QTcpSocket *socket : server->findChildren<QTcpSocket *>())
                socket->abort();
            delete server;
        }
    }

    QList<HttpSeen> seen() const
    {
        const QMutexLocker lock(&m_mutex);
        return m_seen;
    }

    quint16 port() const { return m_port; }

private:
    bool handleRequest(const QHttpServerRequest &request, QTcpSocket *socket) override
    {
        HttpSeen seen;
        seen.method = QMetaEnum::fromType<QHttpServerRequest::Method>().valueToKey(int(request.method()));
        seen.method = seen.method.toUpper();
        seen.path = request.url().path();
        seen.query = request.query();
        for (const auto &[name, value] : request.headers())
            seen.headers.insert(name.toLower(), value);
        seen.body = request.body();
        {
            const QMutexLocker lock(&m_mutex);
            m_seen.append(seen);
        }
        const HttpAnswer answer = m_handler(seen);
        if (answer.late.count() == 0)
            send(answer, socket);
        else
            QTimer::singleShot(answer.late, socket, [answer, socket] { send(answer, socket); });
        return true;
    }

    void missingHandler(const QHttpServerRequest &, QTcpSocket *) override { }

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
    m_thread->run([server = m_thread->server] { server->close(); });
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
