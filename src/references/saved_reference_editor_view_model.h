#pragma once

#include "gallery/media_chooser_model.h"
#include "shell/part.h"
#include "shell/shell.h"
#include "store/saved_references.h"
#include "ui/choice.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

// An image of the reference that is being edited.
struct ReferenceImage {
    Q_GADGET
    QML_VALUE_TYPE(referenceImage)
    Q_PROPERTY(QVariant id READ anyID) // QML knows no UUID
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)
    Q_PROPERTY(bool missing MEMBER missing)
    Q_PROPERTY(QString removal MEMBER removal)

public:
    QUuid id;
    QUrl thumbnail;
    bool missing = false; // it has left the library
    QString removal;      // what the button says that takes it out
    bool operator==(const ReferenceImage &) const = default;

    QVariant anyID() const { return id; }
};

// The sheet in which a saved reference is made or changed. It is open while `SavedReferences` has a draft, and works on a copy:
// nothing counts until it is saved.
class SavedReferenceEditorViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool open READ isOpen NOTIFY openChanged)
    Q_PROPERTY(QString title READ title NOTIFY openChanged)
    Q_PROPERTY(QString hint READ hint NOTIFY openChanged)
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
    Q_PROPERTY(QString mention READ mention NOTIFY changed)
    Q_PROPERTY(QString kind READ kind NOTIFY changed)
    Q_PROPERTY(QString scope READ scope NOTIFY changed)
    Q_PROPERTY(QString subject READ subject WRITE setSubject NOTIFY changed)
    Q_PROPERTY(QString notes READ notes WRITE setNotes NOTIFY changed)
    Q_PROPERTY(QString imageCount READ imageCount NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *images READ images CONSTANT)
    Q_PROPERTY(bool complete READ isComplete NOTIFY changed) // enough is filled in for trying to save it

public:
    SavedReferenceEditorViewModel(const Shell &shell, const GalleryModel &items);

    bool isOpen() const { return m_shell.savedReferences.draft().has_value(); }
    QString title() const;
    QString hint() const;

    const QString &name() const { return m_draft.name; }
    void setName(const QString &name) { set(m_draft.name, name); }
    QString mention() const; // how prompts will call it
    const QString &kind() const { return m_draft.kind; }
    Q_INVOKABLE QList<Choice> kinds();
    QString scope() const; // the project that can use it, or all of them
    Q_INVOKABLE QList<Choice> scopes();
    const QString &subject() const { return m_draft.subject; }
    void setSubject(const QString &subject) { set(m_draft.subject, subject); }
    const QString &notes() const { return m_draft.notes; }
    void setNotes(const QString &notes) { set(m_draft.notes, notes); }

    QString imageCount() const;
    QAbstractItemModel *images() { return &m_images; }
    Q_INVOKABLE void removeImage(const QUuid &assetID);

    bool isComplete() const;
    Q_INVOKABLE void save(); // the sheet stays open when that fails
    Q_INVOKABLE void cancel();

Q_SIGNALS:
    void openChanged();
    void changed();

private:
    void follow();
    void refreshImages();
    void setImages(const QList<QUuid> &assetIDs);
    QList<QUuid> imagesToSave() const;
    template<class Value>
    void set(Value &value, const Value &now)
    {
        if (std::exchange(value, now) != now)
            Q_EMIT changed();
    }

    const Shell &m_shell;
    const GalleryModel &m_items;
    SavedReferenceDraft m_draft;
    QList<QUuid> m_shownImages; // those with which the sheet was opened
    ValueList<ReferenceImage> m_images;
    PART(MediaChooserModel, chooser, m_shell.store, m_items, {.title = u"Reference group images"_s, .imagesOnly = true})
};
