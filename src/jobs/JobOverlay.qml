import QtQuick
import Pelora.Jobs

// Lies over what a job works on, or where its result will appear.
WorkingOverlay {
    id: overlay

    required property Jobs jobs
    required property var jobID
    property int outputIndex: 0

    caption: view.caption
    detail: view.progress
    since: view.started
    marks: view.marks
    seed: view.seed

    JobOverlayViewModel {
        id: view

        jobs: overlay.jobs
        jobID: overlay.jobID
        outputIndex: overlay.outputIndex
        work: overlay.work
    }
}
