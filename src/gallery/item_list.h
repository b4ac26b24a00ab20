#pragma once

#include "gallery/gallery_model.h"

#include <QtQml/qqmlregistration.h>

// Some of the library's items to choose from, in a list or grid where the keyboard stands at one of them.
class ItemList : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each chooser has its own.")
    Q_PROPERTY(int focusedRow READ focusedRow NOTIFY focusedRowChanged)

public:
    explicit ItemList(const GalleryModel &items);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_shown.size()); }
    int focusedRow() const { return m_focusedRow; }
    Q_INVOKABLE bool press(int key, int columns); // false for a key that doesn't move the focus

Q_SIGNALS:
    void focusedRowChanged();
    void sightAsked(); // the focused row should come whole into sight

protected:
    virtual std::vector<int> found() const = 0; // what is listed, as indexes among the library's rows
    const GalleryRows &rows() const { return m_items.rows(); }
    const Asset *at(const QModelIndex &index) const; // null for an item that was removed and leaves
    void updateAll(const QList<int> &roles = {});
    void focus(int row);
    void focusClicked(const QUuid &id); // which stays where it is, under the pointer

protected Q_SLOTS:
    void refresh(); // asks found() again

private:
    const GalleryModel &m_items;
    std::vector<int> m_shown;
    int m_focusedRow = 0;
};
