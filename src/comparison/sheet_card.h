/*
 * Turns a contact sheet into the card that the browser shows for it.
 */
#pragma once

#include "gallery/saved_card.h"
#include "model/collections.h"

class FalCatalog;
class Library;

SavedCard sheetCard(const Library &library, const FalCatalog &catalog, const ContactSheet &sheet);
