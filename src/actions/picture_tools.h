#pragma once

#include "shell/shell.h"

class Jobs;
class PanelDrafts;
class Payment;

// Hosted tools that take a picture as it is: they enlarge it, or cut something out of it.
class PictureTools {
public:
    PictureTools(const Shell &shell, Payment &payment, Jobs &jobs, PanelDrafts &drafts);
};
