#include "model/remote_job.h"

#include <QMessageAuthenticationCode>

#include <openssl/crypto.h>

// It covers the very bytes before it: a number of the reply may be written otherwise once it was read.
static QByteArray withSignature(const QByteArray &start, const QString &key)
{
    const QByteArray signature = QMessageAuthenticationCode::hash(start, key.toUtf8(), QCryptographicHash::Sha256);
    return start + R"(,"signature":")" + signature.toHex() + R"("})";
}

QByteArray signedHandle(const RemoteHandle &handle, const QString &key)
{
    return withSignature(encodeJson(handle).chopped(1), key);
}

bool isSignedWith(const QByteArray &stored, const QString &key)
{
    const QByteArray expected = withSignature(stored.left(stored.lastIndexOf(R"(,"signature":")")), key);
    return stored.size() == expected.size()
        && CRYPTO_memcmp(stored.constData(), expected.constData(), size_t(stored.size())) == 0;
}
