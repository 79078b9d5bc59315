// Small helpers for texts.
#pragma once

#include "platform/classlib/classlib.h"

// Adds the pieces between the separators to the array, empty ones included, and gives its new
// size. An empty text adds nothing and gives 0.
EXPORTED int StringToStringArray(const CString& text, CStringArray& pieces, char separator);

// As much of the text as so many bytes hold, cut between characters: its beginning, or its end.
EXPORTED CString cutToSize(const CString& text, int size);
EXPORTED CString cutFromEnd(const CString& text, int size);
