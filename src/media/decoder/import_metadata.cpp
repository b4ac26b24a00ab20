#include "media/channel.h"
#include "media/decoder/generator_parsers.h"
#include "media/decoder/limits.h"
#include "media/decoder/picture_reader.h"
#include "media/foreign_file.h"
#include "media/operations.h"

#include <QBuffer>
#include <QFile>
#include <QStringDecoder>
#include <QtEndian>

#include <zlib.h>

using ImportMetadata::Texts;

namespace {

// Prompts are far shorter. Only a graph of nodes may be large, and has a short one in it.
constexpr qint64 longestPrompt = 1 << 20;
constexpr qint64 largestText = 32 << 20;
constexpr qint64 mostOfAFile = 64 << 20; // that is read and unpacked

const QString graphKey = u"prompt"_s;

QByteArray bytesAt(QIODevice &file, qint64 offset, qint64 count)
{
    return file.seek(offset) ? file.read(count) : QByteArray();
}

// Older programs write Latin-1, which is hardly ever valid UTF-8.
QString textOf(const QByteArray &bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(bytes);
    return utf8.hasError() ? QString::fromLatin1(bytes) : text;
}

// Takes what it unpacks off the budget. Empty when the stream is damaged, or longer than the budget or a text may be.
QByteArray inflated(const QByteArray &stream, qint64 &budget)
{
    constexpr qsizetype header = 2;
    z_stream state{};
    if (stream.size() <= header || inflateInit2(&state, -MAX_WBITS) != Z_OK)
        return {};
    const auto end = qScopeGuard([&] { inflateEnd(&state); });
    state.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(stream.constData())) + header;
    state.avail_in = uInt(stream.size() - header);
    QByteArray text;
    int result = Z_OK;
    while (result == Z_OK && budget > 0 && text.size() < largestText) {
        const qsizetype size = text.size();
        text.resize(std::clamp<qsizetype>(2 * size, 1 << 14, largestText));
        state.next_out = reinterpret_cast<Bytef *>(text.data()) + size;
        state.avail_out = uInt(text.size() - size);
        result = inflate(&state, Z_NO_FLUSH);
        text.chop(state.avail_out);
        budget -= text.size() - size;
    }
    return result == Z_STREAM_END ? text : QByteArray();
}

// What a PNG holds besides its picture.
class PngTexts {
public:
    explicit PngTexts(QIODevice &file)
        : m_file(file)
    {
        constexpr int mostChunks = 200'000; // the largest pictures have fewer
        const qint64 end = file.size();
        qint64 start = signature.size();
        for (int i = 0; i < mostChunks; ++i) {
            const QByteArray head = bytesAt(file, start, 8);
            const qint64 size = head.size() < 8 ? end : qint64(qFromBigEndian<quint32>(head.data()));
            const QByteArray type = head.mid(4);
            if (type == "IEND" || start + size + 12 > end)
                return;
            see(type, start + 8, size);
            start += size + 12;
        }
    }

    static constexpr QByteArrayView signature = "\x89PNG\r\n\x1a\n";
    Texts texts;
    QByteArray exif;

private:
    void see(const QByteArray &type, qint64 start, qint64 size)
    {
        if (type == "eXIf" && size <= longestPrompt)
            exif = bytesAt(m_file, start, size);
        if ((type != "tEXt" && type != "zTXt" && type != "iTXt") || size >= largestText)
            return;
        const QByteArray keyword = keywordAt(start, size);
        const QString key = QString::fromLatin1(keyword);
        if (keyword.isEmpty() || texts.contains(key) || m_budget < size)
            return;
        m_budget -= size;
        const QString text = textOf(unwrapped(type, bytesAt(m_file, start, size).mid(keyword.size() + 1)));
        if (!text.isEmpty() && (key == graphKey || text.size() <= longestPrompt))
            texts.insert(key, text);
    }

    // Empty when no generator's texts stand under it.
    QByteArray keywordAt(qint64 start, qint64 size)
    {
        const QByteArray head = bytesAt(m_file, start, std::min<qint64>(size, 32));
        for (const char *keyword :
            {"parameters", "prompt", "invokeai_metadata", "Software", "Description", "Comment", "Source"}) {
            if (head.startsWith(QByteArray(keyword, qsizetype(std::strlen(keyword)) + 1)))
                return keyword;
        }
        return {};
    }

    // Each type has fields of its own between the keyword and the text.
    QByteArray unwrapped(const QByteArray &type, const QByteArray &rest)
    {
        if (type == "tEXt")
            return rest;
        if (type == "zTXt")
            return inflated(rest.mid(1), m_budget);
        const qsizetype language = rest.indexOf('\0', 2);
        const qsizetype translated = language < 0 ? -1 : rest.indexOf('\0', language + 1);
        if (translated < 0)
            return {};
        const QByteArray text = rest.mid(translated + 1);
        return rest.front() == 1 ? inflated(text, m_budget) : text;
    }

    QIODevice &m_file;
    qint64 m_budget = mostOfAFile;
};

// What stands in an EXIF block, or in a TIFF file, which is built alike: directories of tags, each with its value or the place
// of that.
class Tags {
public:
    explicit Tags(QIODevice &file)
        : m_file(file)
        , m_order(bytesAt(file, 0, 4))
    {
    }

    bool isValid() const { return m_order == littleEndian || m_order == bigEndian; }
    quint32 firstDirectory() const { return number<quint32>(bytesAt(m_file, 4, 4)); }
    quint32 directory(quint32 in, quint16 tag) const { return number<quint32>(entry(in, tag).mid(8)); }

    QByteArray value(quint32 directory, quint16 tag) const
    {
        const QByteArray entry = this->entry(directory, tag);
        const qint64 unit = number<quint16>(entry.mid(2)) == 4 ? 4 : 1; // of a text that was written as numbers
        const qint64 size = unit * number<quint32>(entry.mid(4));
        if (size <= 4)
            return entry.mid(8, size);
        return size <= longestPrompt ? bytesAt(m_file, number<quint32>(entry.mid(8)), size) : QByteArray();
    }

private:
    static inline const QByteArray littleEndian = QByteArray::fromHex("49492a00");
    static inline const QByteArray bigEndian = QByteArray::fromHex("4d4d002a");

    template<class Number>
    Number number(const QByteArray &bytes) const
    {
        if (bytes.size() < qsizetype(sizeof(Number)))
            return 0;
        return m_order == bigEndian ? qFromBigEndian<Number>(bytes.data()) : qFromLittleEndian<Number>(bytes.data());
    }

    QByteArray entry(quint32 directory, quint16 tag) const
    {
        constexpr int size = 12;
        constexpr int most = 511;
        const int count = directory == 0 ? 0 : number<quint16>(bytesAt(m_file, directory, 2));
        const QByteArray entries = count > most ? QByteArray() : bytesAt(m_file, directory + qint64(2), count * size);
        for (qsizetype at = 0; at + size <= entries.size(); at += size) {
            if (number<quint16>(entries.mid(at, 2)) == tag)
                return entries.mid(at, size);
        }
        return {};
    }

    QIODevice &m_file;
    const QByteArray m_order;
};

// Generators disagree with their own files about the order of bytes. Most of these texts are ASCII, whose zeros tell it.
QString utf16In(const QByteArray &bytes)
{
    qsizetype zeros[2]{};
    for (qsizetype i = 0; i < bytes.size(); ++i)
        zeros[i % 2] += bytes[i] == 0;
    QStringDecoder decoder(zeros[0] >= zeros[1] ? QStringDecoder::Utf16BE : QStringDecoder::Utf16LE);
    return decoder(bytes);
}

QString withoutZeros(QString text)
{
    while (text.startsWith(QChar::Null))
        text.remove(0, 1);
    while (text.endsWith(QChar::Null))
        text.chop(1);
    return text;
}

// A comment begins with the name of its encoding, in eight bytes.
QString commentIn(const QByteArray &value)
{
    constexpr int name = 8;
    return withoutZeros(value.startsWith("UNICODE") ? utf16In(value.mid(name)) : textOf(value.mid(name)));
}

// Whatever the records are wrapped in, a caption begins with these three bytes and its length.
QString captionIn(const QByteArray &iptc)
{
    const qsizetype start = iptc.indexOf(QByteArray::fromHex("1c0278"));
    const QByteArray rest = start < 0 ? QByteArray() : iptc.mid(start + 3);
    return rest.size() < 2 ? QString() : textOf(rest.mid(2, qFromBigEndian<quint16>(rest.data())));
}

Texts taggedTexts(QIODevice &file, QByteArray iptc = {})
{
    const Tags tags(file);
    Texts texts;
    if (tags.isValid()) {
        const quint32 main = tags.firstDirectory();
        texts.insert(u"parameters"_s, commentIn(tags.value(tags.directory(main, 0x8769), 0x9286)));
        texts.insert(u"Description"_s, withoutZeros(textOf(tags.value(main, 0x010e))));
        texts.insert(u"Software"_s, withoutZeros(textOf(tags.value(main, 0x0131))));
        if (iptc.isEmpty())
            iptc = tags.value(main, 0x83bb);
    }
    if (texts.value(u"Description"_s).isEmpty())
        texts.insert(u"Description"_s, captionIn(iptc));
    return texts;
}

Texts taggedTexts(QByteArray exif, const QByteArray &iptc = {})
{
    if (const QByteArray mark("Exif\0\0", 6); exif.startsWith(mark))
        exif.remove(0, mark.size());
    QBuffer buffer(&exif);
    buffer.open(QIODevice::ReadOnly);
    return taggedTexts(buffer, iptc);
}

std::optional<ImportedProvenance> find(const ForeignFile &picture)
{
    QFile file;
    if (!file.open(picture.descriptor(), QIODevice::ReadOnly | QIODevice::Unbuffered))
        return std::nullopt;
    if (bytesAt(file, 0, PngTexts::signature.size()) == PngTexts::signature) {
        const PngTexts png(file);
        const auto found = ImportMetadata::fromText(png.texts);
        return found ? found : ImportMetadata::fromText(taggedTexts(png.exif));
    }
    if (Tags(file).isValid())
        return ImportMetadata::fromText(taggedTexts(file));
    const PictureBlocks blocks = pictureBlocks(picture);
    return ImportMetadata::fromText(taggedTexts(blocks.exif, blocks.iptc));
}

} // namespace

std::optional<ImportedProvenance> Operations::importMetadata(const QString &path)
{
    limitProcessorTime();
    const auto found = find(ForeignFile(path));
    return packed(found).size() <= 4 * longestPrompt ? found : std::nullopt;
}
