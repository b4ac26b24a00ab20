#pragma once

#include <QImage>
#include <QQuickItem>

#include <array>

// A picture that resolves from coarse blocks to finer ones and to itself, and back, for as long as it is sharpened.
class Mosaic : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString file READ file WRITE setFile NOTIFY fileChanged)
    Q_PROPERTY(qreal phase MEMBER m_phase NOTIFY phaseChanged) // how far the cycle is, from 0 to 1

public:
    explicit Mosaic(QQuickItem *parent = nullptr);

    QString file() const { return m_file; }
    void setFile(const QString &file);

Q_SIGNALS:
    void fileChanged();
    void phaseChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    QString m_file;
    qreal m_phase = 0;
    std::array<QImage, 3> m_looks; // the block pictures, coarsest first; null while the file hasn't been read
    bool m_changed = false;
};
