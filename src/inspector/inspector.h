#pragma once

#include "gallery/gallery.h"
#include "inspector/file_facts_view_model.h"
#include "inspector/item_actions_view_model.h"
#include "inspector/job_inspector_view_model.h"
#include "inspector/lineage_links_view_model.h"
#include "inspector/lineage_view_model.h"
#include "inspector/origin_view_model.h"
#include "inspector/overview_view_model.h"
#include "inspector/parts_view_model.h"
#include "inspector/preview_view_model.h"
#include "shell/part.h"

class Composer;
class Jobs;
class Marking;
class Video;

// What the window tells of one item or job, in the column at its right and in the generation history.
class Inspector : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool visible READ isVisible NOTIFY visibleChanged) // the window has the column
    Q_PROPERTY(Shown shown READ shown NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed) // these two say why neither an item nor a job is shown
    Q_PROPERTY(QString message READ message NOTIFY changed)

public:
    enum Shown { Nothing, Item, Job };
    Q_ENUM(Shown)

    Inspector(const Shell &shell, BillingState &billing, Gallery &gallery, Composer &composer, Jobs &jobs, Marking &marking,
        Video &video);

    bool isVisible() const { return m_inspected.isVisible(); }
    void setVisible(bool visible) { m_inspected.setVisible(visible); }
    Q_INVOKABLE void toggle();
    Q_INVOKABLE void setTyping(bool typing) { m_inspected.setTyping(typing); } // the column tells whether somebody types there
    Shown shown() const;
    QString title() const;
    QString message() const;

    // What the sections' rows do.
    Q_INVOKABLE void open(const QUuid &id);      // full size, from where the user steps through what the gallery shows
    Q_INVOKABLE void showLineage();              // of the inspected item
    Q_INVOKABLE void playSound(const QUuid &id); // or pauses it

Q_SIGNALS:
    void visibleChanged();
    void changed();

private:
    QString lineageTip(const Asset &item) const;

    const Shell &m_shell;
    BillingState &m_billing;
    Gallery &m_gallery;
    Composer &m_composer;
    Jobs &m_jobs;
    Video &m_video;
    Inspected m_inspected;
    PART(PreviewViewModel, preview, m_shell, m_inspected)
    PART(OverviewViewModel, overview, m_shell, m_inspected, *m_gallery.controls())
    PART(OriginViewModel, origin, m_shell, m_inspected)
    PART(PartsViewModel, parts, m_shell, m_inspected)
    PART(LineageLinksViewModel, links, m_shell, m_inspected)
    PART(FileFactsViewModel, file, m_shell, m_inspected)
    PART(ItemActionsViewModel, actions, m_shell, m_inspected, m_video)
    PART(JobInspectorViewModel, job, m_inspected, m_billing, m_gallery, m_composer, m_jobs)
    PART(LineageViewModel, lineage, m_shell)
};
