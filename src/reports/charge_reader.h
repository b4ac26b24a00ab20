#pragma once

#include "base/lifetime.h"
#include "reports/cost_report.h"
#include "shell/shell.h"

// Gathers all that was ever paid.
class ChargeReader : public QObject {
    Q_OBJECT

public:
    explicit ChargeReader(const Shell &shell);

    quint64 revision() const; // rises whenever it would read something else
    struct Reading {
        std::shared_ptr<const ChargeBook> book;
        quint64 revision;
    };
    QCoro::Task<Reading> read(); // in small steps, between which the window goes on

Q_SIGNALS:
    void changed();

private:
    QCoro::Task<bool> addExtras(ChargeBook &book);
    void follow();

    const Shell &m_shell;
    quint64 m_changes = 0;
    quint64 m_workspaces = 0; // how many there have been
    quint64 m_told = 0;
    Lifetime m_whileAlive;
};
