#pragma once

#include "gallery/item_picker.h"
#include "model/audio_kind.h"

// The library's sounds, from which further ones are picked for a join: first those of the place where its first sound lies.
class SoundPicker : public ItemPicker {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that joins sounds.")
    Q_PROPERTY(QList<ChipChoice> kinds READ kinds CONSTANT)
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)

public:
    // Tells the length of a sound for which none is recorded, if it is known.
    using Measured = std::function<std::optional<double>(const QUuid &id)>;
    SoundPicker(const Shell &shell, const GalleryModel &items, const Measured &measured);

    void setJoined(const QList<QUuid> &ids); // the sounds of the join so far
    void open() { list(); }
    // For a sheet that was opened with one sound: where that is the only one, it looks everywhere.
    void openForOne() { listSomewhere(); }

    static QList<ChipChoice> kinds();
    QString kind() const { return m_kind ? rawText(*m_kind) : QString(); }
    void setKind(const QString &kind);

protected:
    QString reason() const override;
    QStringList details(const Asset &sound) const override;
    int firstPlace() const override { return int(range().excluded.size()) + 1; }
    QString tip(int place) const override;
    void read(int index) override;
    std::vector<int> found() const override;

private:
    const Measured m_measured;
    std::optional<AudioKind> m_kind;
    std::vector<std::optional<AudioKind>> m_kinds; // by the index of a sound among the library's rows
};
