// Where a clip lies.
#pragma once

#include "platform/classlib/classlib.h"

enum class ClipKind { other, video, flash, sound };
ClipKind clipKindOf(const CString& path);

// Looks where the caller says, then for the same name in the user's folder of media. The path may
// hold wildcards and becomes that of the file. False: there is none.
bool findClip(CString& path);
