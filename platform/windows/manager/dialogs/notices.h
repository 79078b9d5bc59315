// Tells the user what the layer has found out.
#pragma once

namespace platform {

// On a thread of its own, if there is something: the program goes on meanwhile.
void showNotice();

}  // namespace platform
