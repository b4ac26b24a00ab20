/*
 * Packs the values of a row into one run of bytes and turns packed texts back into strings. The
 * packer gathers a row in m_row from begin() on, in the order of the calls, and end() copies it to
 * a page; the unpacker has to read or skip the values in that same order. For a text the packer
 * tries parts, a shared number and a reference back into the row before it writes the text out.
 * Shared texts live in rows.texts, so a row can only be unpacked together with the texts of its
 * own packer.
 */
#include "library/packed_row.h"

const char *RowPacker::end()
{
    constexpr std::size_t page = 256 * 1024;
    // The extra byte is for the gap below. A row never runs over two pages: what is left of the
    // old one stays unused, and a row too large for a usual page gets one to its measure.
    if (m_row.size() + 1 > m_left) {
        m_left = std::max(page, m_row.size() + 1);
        m_free = rows.pages.emplace_back(std::make_unique_for_overwrite<char[]>(m_left)).get();
    }
    // The gap is 1 at an even address and 0 at an odd one, so the row starts at an odd one either
    // way.
    const std::size_t gap = ~quintptr(m_free) & 1;
    char *const start = m_free + gap;
    std::memcpy(start, m_row.data(), m_row.size());
    m_free = start + m_row.size();
    m_left -= gap + m_row.size();
    return start;
}

// Seven bits to a byte, the lowest first, with the top bit set while more follow: 300 becomes the
// bytes 172 and 2.
void RowPacker::addSize(quint64 size)
{
    for (; size > 127; size >>= 7)
        m_row.push_back(char(size | 128));
    m_row.push_back(char(size));
}

void RowPacker::addBytes(QByteArrayView bytes)
{
    addSize(quint64(bytes.size()));
    m_row.insert(m_row.end(), bytes.begin(), bytes.end());
}

// A slot watches one text at a time. Another text that falls into it starts a new count, unless
// the first has its number already. The number comes with the third sighting; rows packed before
// that don't refer to it.
int RowPacker::share(QByteArrayView text)
{
    Seen &seen = m_seen[qHash(text) % m_seen.size()];
    if (seen.text != text) {
        if (seen.number >= 0) // it keeps its place: a text that comes often comes again
            return -1;
        seen = {text.toByteArray()};
    }
    if (++seen.times == 3) {
        seen.number = int(rows.texts.size());
        rows.texts.push_back(text.isEmpty() ? u""_s : QString::fromUtf8(text));
    }
    return seen.number;
}

static int digitOf(char letter, char firstLetter)
{
    if (letter >= '0' && letter <= '9')
        return letter - '0';
    return letter >= firstLetter && letter < firstLetter + 6 ? letter - firstLetter + 10 : -1;
}

static bool hasHyphen(int byteOfID)
{
    return byteOfID == 4 || byteOfID == 6 || byteOfID == 8 || byteOfID == 10;
}

static constexpr int sizeOf(HexForm form)
{
    return form == HexForm::None ? 0 : form == HexForm::Checksum ? 32 : 16;
}

// Reads what the text begins with. Returns its length, or 0 if that isn't there.
static int readHex(QByteArrayView text, HexForm form, char *bytes)
{
    // Digits in the other case don't fit, since readParts() could not give them back as they were.
    const char firstLetter = form == HexForm::ID ? 'A' : 'a';
    const char *at = text.begin();
    for (int byte = 0; byte < sizeOf(form); ++byte) {
        if (form != HexForm::Checksum && hasHyphen(byte) && (at == text.end() || *at++ != '-'))
            return 0;
        if (text.end() - at < 2)
            return 0;
        const int high = digitOf(*at++, firstLetter);
        const int low = digitOf(*at++, firstLetter);
        if (high < 0 || low < 0)
            return 0;
        bytes[byte] = char(high << 4 | low);
    }
    return int(at - text.begin());
}

// Whether the text is worth it: paths of files, ids and checksums are.
bool RowPacker::addParts(QByteArrayView text)
{
    constexpr qsizetype longest = 300;
    if (text.size() > longest)
        return false;
    const QByteArrayView path = text.first(text.lastIndexOf('/') + 1);
    // Until share() has a number for the folder, the path stays part of the name.
    const int folder = path.isEmpty() || path.contains(' ') ? -1 : share(path);
    const QByteArrayView name = text.sliced(folder < 0 ? 0 : path.size());
    char bytes[32];
    HexForm form = HexForm::None;
    int length = 0;
    for (const HexForm possible : {HexForm::ID, HexForm::LowerID, HexForm::Checksum}) {
        if ((length = readHex(name, possible, bytes)) > 0) {
            form = possible;
            break;
        }
    }
    const QByteArrayView rest = name.sliced(length);
    // Qt would take a mark that begins the rest for one that begins a text, and drop it.
    if ((folder < 0 && form == HexForm::None) || rest.startsWith("\xEF\xBB\xBF"))
        return false;

    // The highest shared number is 2047, one for each slot, so it fits with 1 added.
    const auto shared = quint16(folder + 1);
    // The size counts what follows, so that skip() can jump over it. A shared folder, an id and
    // ".png" make 2 + 1 + 16 + 4 = 23, written as 23 * 4 + 2 = 94 in a single byte.
    addSize(quint64(sizeof shared + 1 + sizeOf(form) + rest.size()) << 2 | quint64(TextForm::Parts));
    add(shared);
    m_row.push_back(char(form));
    m_row.insert(m_row.end(), bytes, bytes + sizeOf(form));
    m_row.insert(m_row.end(), rest.begin(), rest.end());
    return true;
}

void RowPacker::addText(QByteArrayView text)
{
    if (addParts(text))
        return;
    constexpr qsizetype longestShared = 500; // many pictures are made with one prompt
    if (const int number = text.size() <= longestShared ? share(text) : -1; number >= 0)
        return addSize(quint64(number) << 2 | quint64(TextForm::Shared));
    // The name of a file stands in its path as well.
    const qsizetype earlier = text.size() > 3 && text.size() <= longestShared ? QByteArrayView(m_row).indexOf(text) : -1;
    // The distance is counted from behind this number, so it has to be written before m_row.size()
    // is taken below.
    addSize(quint64(text.size()) << 2 | quint64(earlier < 0 ? TextForm::Plain : TextForm::Earlier));
    if (earlier < 0)
        m_row.insert(m_row.end(), text.begin(), text.end());
    else
        addSize(m_row.size() - std::size_t(earlier));
}

QString RowUnpacker::readParts(const char *end)
{
    quint16 folder = 0;
    read(folder);
    const auto form = HexForm(*m_at++);
    char hex[64];
    char *last = hex;
    for (int byte = 0; byte < sizeOf(form); ++byte) {
        if (form != HexForm::Checksum && hasHyphen(byte))
            *last++ = '-';
        const char *digits = form == HexForm::ID ? "0123456789ABCDEF" : "0123456789abcdef";
        *last++ = digits[quint8(*m_at) >> 4];
        *last++ = digits[*m_at++ & 15];
    }
    QString text = folder > 0 ? m_texts[folder - 1] : QString();
    text.reserve(text.size() + (last - hex) + (end - m_at));
    text.append(QLatin1String(hex, last - hex)).append(QString::fromUtf8(m_at, end - m_at));
    m_at = end;
    return text;
}

void RowUnpacker::read(QString &value)
{
    const quint64 size = readSize();
    switch (TextForm(size & 3)) {
    case TextForm::Shared:
        value = m_texts[size >> 2];
        return;
    case TextForm::Parts:
        value = readParts(m_at + (size >> 2));
        return;
    case TextForm::Earlier: {
        // Reading the distance moves m_at, so the point it counts from is kept first.
        const char *const here = m_at;
        value = QString::fromUtf8(here - readSize(), qsizetype(size >> 2));
        return;
    }
    case TextForm::Plain:
        const auto length = qsizetype(size >> 2);
        value = length == 0 ? u""_s : QString::fromUtf8(m_at, length);
        m_at += length;
    }
}
