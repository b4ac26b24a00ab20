#pragma once

#include <QPointer>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

// The text of an editor, character for character: its own `text` has no non-breaking spaces. What is changed here can be undone
// in the editor, which forgets all steps when its `text` is set.
class EditedText : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickTextDocument *document READ document WRITE setDocument NOTIFY documentChanged)
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)

public:
    QQuickTextDocument *document() const { return m_document; }
    void setDocument(QQuickTextDocument *document);

    const QString &text() const { return m_text; }
    void setText(const QString &text); // cursor and selection stay with the text around them

    Q_INVOKABLE void replace(int position, int length, const QString &text);
    Q_INVOKABLE void forgetSteps();
    // Whether someone who has typed up to here wants to mention a reference: the "@" of an address is none.
    Q_INVOKABLE bool beginsMention(int position) const;

Q_SIGNALS:
    void documentChanged();
    void textChanged();

private:
    void read();

    QPointer<QQuickTextDocument> m_document;
    QString m_text;
    bool m_setting = false;
    bool m_nothingLeft = false; // of the text as it was before the last change
};
