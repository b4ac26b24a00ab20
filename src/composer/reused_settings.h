#pragma once

#include "composer/composer_state.h"
#include "model/clip_tool.h"
#include "shell/shell.h"

// Fills the prompt bar with the settings that made something, to change them and generate again. Those of a sound open where such
// sounds are made. The status line tells what couldn't be taken up.
class ReusedSettings {
public:
    ReusedSettings(const Shell &shell, ComposerState &state)
        : m_shell(shell)
        , m_state(state)
    {
    }

    void reuse(const QUuid &assetID, const QString &prompt = {});       // with this prompt instead of the item's, if there is one
    void load(const GenerationRequest &request, const QString &source); // "Settings loaded from {source}."

private:
    void loadPrompt(const QString &prompt);
    bool openSheet(ClipTool::Kind kind, const GenerationRequest &request, const std::optional<QUuid> &itemID);

    const Shell &m_shell;
    ComposerState &m_state;
};
