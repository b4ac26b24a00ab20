#pragma once

#include "inspector/inspected.h"
#include "intake/original_relinking.h"
#include "shell/media_item.h"
#include "ui/view_model.h"

// The head of the inspector: the item itself, whether its file is still there, and what it was made with at what cost.
class PreviewViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")
    Q_PROPERTY(MediaItem item READ item NOTIFY changed)
    Q_PROPERTY(bool missing READ isMissing NOTIFY missingChanged) // the item's file is gone
    // The model that made the item, or the sound that was laid under it; empty for an item from elsewhere.
    Q_PROPERTY(QString making READ making NOTIFY changed)
    Q_PROPERTY(QString cost READ cost NOTIFY changed)
    Q_PROPERTY(QString makingTip READ makingTip NOTIFY changed)
    Q_PROPERTY(QString makingLabel READ makingLabel NOTIFY changed) // all of it for those who hear it

public:
    PreviewViewModel(const Shell &shell, Inspected &inspected);

    const MediaItem &item() const { return m_item; }
    bool isMissing() const { return m_missing; }
    const QString &making() const { return m_making.text; }
    const QString &cost() const { return m_making.cost; }
    const QString &makingTip() const { return m_making.tip; }
    const QString &makingLabel() const { return m_making.label; }

    Q_INVOKABLE void relinkOriginal(); // asks for the missing file, and puts it back

Q_SIGNALS:
    void changed();
    void missingChanged();

private:
    struct Making {
        QString text;
        QString cost;
        QString tip;
        QString label;
        bool operator==(const Making &) const = default;
    };
    void update();
    Making findMaking() const;
    void lookForFile();
    QCoro::Task<> look();
    void setMissing(bool missing);

    const Shell &m_shell;
    const Inspected &m_inspected;
    MediaItem m_item;
    Making m_making;
    bool m_missing = false;
    bool m_looking = false;
    bool m_lookAgain = false;
    OriginalRelinking m_relinking{m_shell.store};
};
