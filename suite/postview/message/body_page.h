// The page that shows the body of an opened message.
#pragma once

#include "suite/postcore/temp_file_creator.h"
#include "suite/postview/attach/message_use.h"

// Beside the body's own file, so that the pictures of an HTML body are found. It goes with `files`;
// empty when the message isn't open.
CString MakeBodyPage(const CMessageUse& message, CTempFileCreator& files);
