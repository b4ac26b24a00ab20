#include "composer/composer_costs.h"

ComposerCosts::ComposerCosts(const ComposerState &, const IntentPreview &, Payment &)
{
}
