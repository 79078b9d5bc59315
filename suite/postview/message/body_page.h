// The page that shows the body of an opened message.
#pragma once

#include "suite/postcore/temp_file_creator.h"
#include "suite/postview/attach/message_use.h"

// In front of what the page shows.
CString InsertIntoPage(const CString& page, const CString& block);

// Beside the body's own file, so that the pictures of an HTML body are found. It goes with `files`;
// empty when the message isn't open. A subject with letters that the window's own fields can't show
// stands above the body.
CString MakeBodyPage(const CMessageUse& message, CTempFileCreator& files);
