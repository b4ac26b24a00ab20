#include "composer/local_intent_parser.h"

PeloraIntent LocalIntentParser::parse(const QString &text, ComposerMode mode)
{
    if (mode == ComposerMode::generation)
        return Intent::GenerateMedia{.prompt = text.trimmed()};
    return Intent::Refused{QStringLiteral("Enter an app command, or switch to Generate to create an image.")};
}
