#include "references/edited_text.h"

#include <QScopedValueRollback>
#include <QTextCursor>

#include <algorithm>

void EditedText::setDocument(QQuickTextDocument *document)
{
    m_document = document;
    connect(document->textDocument(), &QTextDocument::contentsChange, this,
        [this](int, int removed, int) { m_nothingLeft = removed >= m_text.size(); });
    connect(document->textDocument(), &QTextDocument::contentsChanged, this, &EditedText::read);
    const QString text = std::exchange(m_text, {});
    setText(text);
    forgetSteps();
    Q_EMIT documentChanged();
}

void EditedText::read()
{
    QString text = m_document->textDocument()->toRawText();
    for (QChar &character : text) {
        if (character == QChar::ParagraphSeparator || character == QChar::LineSeparator)
            character = u'\n';
    }
    if (text == m_text)
        return;
    // Whoever pastes over all of a text has deleted it first, and what belonged to it goes.
    if (m_nothingLeft && !m_setting && !m_text.isEmpty() && !text.isEmpty()) {
        m_text.clear();
        Q_EMIT textChanged();
    }
    m_text = text;
    Q_EMIT textChanged();
}

void EditedText::setText(const QString &text)
{
    if (text == m_text)
        return;
    if (!m_document) {
        m_text = text;
        return;
    }
    // Only the part that differs, so that the cursor stays where the user has it.
    const auto [from, newFrom] = std::ranges::mismatch(m_text, text);
    const qsizetype start = from - m_text.cbegin();
    const qsizetype most = std::min(m_text.size(), text.size()) - start;
    qsizetype same = 0;
    while (same < most && m_text.at(m_text.size() - 1 - same) == text.at(text.size() - 1 - same))
        ++same;
    const QScopedValueRollback setting(m_setting, true);
    replace(int(start), int(m_text.size() - start - same), text.sliced(start, text.size() - start - same));
}

void EditedText::replace(int position, int length, const QString &text)
{
    QTextCursor cursor(m_document->textDocument());
    cursor.setPosition(position);
    cursor.setPosition(position + length, QTextCursor::KeepAnchor);
    // What is typed next would join this step of Undo if the step ended with an insertion.
    cursor.beginEditBlock();
    cursor.insertText(text + u' ');
    cursor.deletePreviousChar();
    cursor.endEditBlock();
}

void EditedText::forgetSteps()
{
    m_document->textDocument()->clearUndoRedoStacks();
}

bool EditedText::beginsMention(int position) const
{
    if (position < 1 || position > m_text.size() || m_text.at(position - 1) != u'@')
        return false;
    const QChar before = position > 1 ? m_text.at(position - 2) : u' ';
    return before.isSpace() || QStringView(u"([{").contains(before);
}
