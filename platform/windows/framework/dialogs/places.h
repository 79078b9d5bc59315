// Where people look for files: their desktop, documents and downloads, and all drives. Windows that
// ask for a file or a folder offer these, under the same names.
#pragma once

#include "platform/classlib/classlib.h"

namespace platform {

struct UsualPlace {
  CString folder;
  CString name;
};
std::vector<UsualPlace> usualPlaces();

// Whether the folder is that place or lies below it.
bool leadsTo(const CString& place, const CString& folder);
// The nearest one above the folder, or the folder itself.
const UsualPlace* placeAbove(const std::vector<UsualPlace>& places, const CString& folder);

// As the person knows it: above the documents lies the home folder, not the drive of programs.
CString folderAbove(const CString& folder);

// The desktop's small picture for a folder. `pictures` is the list that it is in.
int pictureOfFolder(const CString& folder, HIMAGELIST& pictures);

}  // namespace platform
