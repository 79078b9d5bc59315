// The box that says where a file window looks: the person's desktop, documents and downloads, all
// drives, and the way down to the open folder.
#pragma once

#include "platform/classlib/classlib.h"

namespace platform {

// `box` is a ComboBoxEx32.
void showPlaces(HWND box, const CString& openFolder);
CString chosenPlace(HWND box);  // the folder

}  // namespace platform
