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
    QCoro::Task<bool> readCharges(ChargeBook &book);
    void add(ChargeBook &book, const Tables &tables, const Generation &generation) const;
    void add(ChargeBook &book, Charge charge) const;
    void follow();

    const Shell &m_shell;
    quint64 m_changes = 0;
    quint64 m_removals = 0; // when rows that are being read may have gone
    quint64 m_told = 0;
    Lifetime m_whileAlive;
};
