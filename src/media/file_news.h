#pragma once

#include <QObject>

// How whatever shows a file learns that it was written anew, or is back after it was missing. It belongs to the main thread.
class FileNews : public QObject {
    Q_OBJECT

public:
    static FileNews &shared();

    void tell(const QString &file); // an absolute path

Q_SIGNALS:
    void renewed(const QString &file);
    void diskBack(); // with any file that was missing
};
