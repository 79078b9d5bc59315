// A bookmark as the converters hand it on: its texts by BookmarkField.
#pragma once

#include <array>
#include <vector>

#include "platform/classlib/classlib.h"
#include "suite/interfaces/converter.h"

using Bookmark = std::array<CString, bookmarkFieldCount>;
using Bookmarks = std::vector<Bookmark>;
