#pragma once

#include "audio/paid_tool_sheet.h"

// The sheet that cleans up speech, splits music into parts or pulls one sound out of another.
class SoundToolViewModel : public PaidToolSheet {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window makes one for each opening.")
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString message READ message CONSTANT)
    Q_PROPERTY(bool describable READ isDescribable CONSTANT) // the user says what to pull out
    Q_PROPERTY(bool unsuitable READ isUnsuitable CONSTANT)   // music would lose everything but the voice

public:
    SoundToolViewModel(const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const FalModel &tool,
        const QUuid &soundID);

    const QString &name() const { return m_tool.name; }
    QString message() const;
    bool isDescribable() const { return m_tool.hasPrompt; }
    bool isUnsuitable() const { return m_unsuitable; }
    bool isReady() const override;

    Q_INVOKABLE void splitInstead();

protected:
    const FalModel &model() const override { return m_tool; }
    qint64 billedSeconds() const override;
    QString unknownLength() const override { return u"…"_s; }
    QString orderedText() const override;

private:
    const FalModel m_tool;
    const bool m_unsuitable;
};
