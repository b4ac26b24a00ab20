#pragma once

#include "gallery/item_picker.h"

// A sheet in which clips, sounds or pictures are picked from the library, in an order. The window has one, for whoever opens it.
class SequencePicker : public ItemPicker {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed) // "3 chosen"
    Q_PROPERTY(QString actionTitle READ actionTitle NOTIFY changed)
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)

public:
    struct Offer {
        MediaType kind = MediaType::video;
        std::optional<QUuid> projectID; // whose items are listed first; none stands for the Inbox
        QList<QUuid> excluded;          // items that aren't offered
        QString title;                  // these three, where they are empty, are as fits the kind
        QString message;
        QString actionTitle;
        bool single = false; // only one item can be picked
    };
    // Gets the picked items in their order, without those that have left the library; nothing after Cancel. It isn't called when
    // the workspace closes. An item may have gone to the Trash meanwhile.
    using Done = std::function<void(const QList<QUuid> &ids)>;

    SequencePicker(const Shell &shell, const GalleryModel &items);

    void open(const Offer &offer, const Done &done);
    void close(); // without a word to whoever has opened it

    bool isOpen() const { return m_open; }
    QString title() const;
    QString message() const;
    QString status() const;
    QString actionTitle() const;
    bool canAdd() const { return !picked().isEmpty(); }

    void pick(const QUuid &id) override;
    Q_INVOKABLE void add(); // what was picked
    Q_INVOKABLE void cancel();
    Q_INVOKABLE void faded(); // the closed sheet is out of sight

protected:
    QString reason() const override;
    QStringList details(const Asset &item) const override;

private:
    void finish(const QList<QUuid> &ids);

    Offer m_offer;
    Done m_done;
    bool m_open = false;
};
