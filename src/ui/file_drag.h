#pragma once

#include <QUrl>

class QQuickItem;

// Lets files follow the pointer, under a badge with this label, until they are dropped in any application. Returns only then;
// events are handled meanwhile.
void dragFiles(QQuickItem &source, const QList<QUrl> &files, const QString &label);
