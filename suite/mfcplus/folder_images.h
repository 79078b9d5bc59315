// Library-internal: the pictures of the folder tree and the file list.
#pragma once

#include "platform/windows/framework/framework.h"

namespace mfcplus {

enum FolderImage : int { closedFolder, openFolder, plainFile };

void loadFolderImages(CImageList& images);

}  // namespace mfcplus
