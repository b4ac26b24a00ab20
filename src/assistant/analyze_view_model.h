#pragma once

#include "model/critique.h"
#include "shell/action_panels.h"
#include "shell/shell.h"

#include <QUuid>

class ImageReviews;

// What a language model says of a picture, and the two ways to mend it. They fill the prompt bar, and order nothing.
class AnalyzeViewModel : public ActionPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of the panel has its own.")
    Q_PROPERTY(bool reviewed READ isReviewed NOTIFY changed)
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    Q_PROPERTY(QString verdict READ verdict NOTIFY changed)
    Q_PROPERTY(QStringList issues READ issues NOTIFY changed)
    Q_PROPERTY(QString editInstruction READ editInstruction NOTIFY changed)
    Q_PROPERTY(QString improvedPrompt READ improvedPrompt NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed) // when the review was made, or how it goes
    Q_PROPERTY(QString introduction READ introduction NOTIFY changed)
    Q_PROPERTY(QString disclosure READ disclosure CONSTANT) // what is sent
    Q_PROPERTY(QString againTip READ againTip NOTIFY changed)

public:
    AnalyzeViewModel(const Shell &shell, ImageReviews &reviews, const QUuid &assetID);

    bool isReviewed() const;
    bool isRunning() const;
    QString verdict() const { return critique().verdict; }
    QStringList issues() const { return critique().issues; }
    QString editInstruction() const { return critique().editInstruction; }
    QString improvedPrompt() const { return critique().improvedPrompt; }
    QString status() const;
    QString introduction() const;
    QString disclosure() const;
    QString againTip() const;

    Q_INVOKABLE void analyze();
    Q_INVOKABLE void fix();
    Q_INVOKABLE void regenerate();

Q_SIGNALS:
    void changed();

private:
    Critique critique() const;

    const Shell &m_shell;
    ImageReviews &m_reviews;
    const QUuid m_assetID;
};
