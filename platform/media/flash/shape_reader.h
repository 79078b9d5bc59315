// The drawings of a Flash file. They are stored as edges that have an area at each side.
#pragma once

#include "platform/media/flash/movie.h"

namespace platform::flash {

// `version` is that of the tag, 1 to 3. `pictures` are those that areas may be filled with. `room`
// counts down with each edge and style; where it ends, the drawing does.
Shape readShape(Reader& reader, int version, const std::map<int, Character>& pictures, int& room);

QColor readColor(Reader& reader, bool withAlpha);

}  // namespace platform::flash
