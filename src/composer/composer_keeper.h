#pragma once

#include "composer/composer_state.h"

#include <QTimer>

#include <memory>

class Library;
struct Shell;

// Keeps what stands in the prompt bar in its workspace until that is open again, and begins anew with every other workspace.
class ComposerKeeper : public QObject {
public:
    ComposerKeeper(const Shell &shell, ComposerState &state);
    ~ComposerKeeper() override;

private:
    void begin();
    void keep();
    SavedComposer form() const;

    const Shell &m_shell;
    ComposerState &m_state;
    std::weak_ptr<Library> m_library;
    SavedComposer m_kept; // what was handed over last
    QTimer m_pause;
};
