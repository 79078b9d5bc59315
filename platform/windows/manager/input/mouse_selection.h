// What a person has selected last in any program of the host. The middle button of the mouse pastes
// it, whatever the clipboard holds.
#pragma once

#include <string>

namespace platform {

std::string lastSelection();  // with CR LF between lines
void noteSelection(const std::string& text);

}  // namespace platform
