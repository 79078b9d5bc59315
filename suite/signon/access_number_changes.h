// What a new list of access numbers means for the user's locations.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

// Takes the list's changes over into the locations that use its numbers, with what the provider has
// to say about them. Each list is looked at once.
void takeAccessNumberChanges(CEDialog& owner);
