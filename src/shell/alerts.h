#pragma once

#include "ui/choice.h"

#include <QObject>

class Announcer;
class ViewModel;

// Something that the user has to answer before anything else.
struct Question {
    Q_GADGET
    QML_VALUE_TYPE(question)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QList<Choice> answers READ choices)
    Q_PROPERTY(int answerForReturn READ answerForReturn)

public:
    QString title;
    QString message;
    QList<Choice> answers;       // Return chooses the last answer, unless that is destructive; Escape chooses none
    bool returnDestroys = false; // Return chooses the last answer even if it is destructive
    bool returnWaits = false;    // Return chooses no answer: it may still be down from what led here
    bool ofProgram = false;      // it stays when another workspace opens, and any other counts as answered by Escape

    QList<Choice> choices() const { return answers; }
    int answerForReturn() const
    {
        return answers.isEmpty() || returnWaits || (answers.last().destructive && !returnDestroys) ? -1 : int(answers.size()) - 1;
    }
};

// The questions and messages of the library window, one after the other.
class Alerts : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool asking READ asking NOTIFY changed)
    Q_PROPERTY(Question question READ question NOTIFY changed)
    Q_PROPERTY(bool inSettings MEMBER m_inSettings NOTIFY changed) // where the user is, so the question stands there

public:
    explicit Alerts(Announcer &announcer)
        : m_announcer(announcer)
    {
    }

    bool asking() const { return !m_waiting.isEmpty(); }
    const Question &question() const { return m_question; } // stays after its answer, while the alert fades

    void ask(const Question &question);       // shows the question at once, before whatever waits
    void tell(const QString &message);        // shows the message after whatever waits
    void follow(ViewModel &model);            // tells each error of this view model from now on
    Q_INVOKABLE void answer(int answer = -1); // takes the index of the chosen answer, or -1 for none
    void leaveWorkspace();                    // takes back what was asked about it

Q_SIGNALS:
    void changed();

private:
    void show();

    Announcer &m_announcer;
    QList<Question> m_waiting;
    Question m_question;
    bool m_inSettings = false;
    bool m_open = false;
};
