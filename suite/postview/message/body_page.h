// The page that shows the body of an opened message.
#pragma once

#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postview/attach/message_use.h"

// What there is to read, or why there is nothing.
CString getBodyPage(const CMessageUse& message);

// In front of what the page shows.
CString insertIntoPage(const CString& page, const CString& block);

// Photos are as wide as the window or the paper at most. What a letter says of its pictures holds,
// and those of a table have their places there.
CString withFittingPictures(const CString& page);

// Beside the body's own file, so that the pictures of an HTML body are found. It goes with `files`;
// empty when the message isn't open or the disk is full.
CString makeBodyPage(const CMessageUse& message, CTempFileCreator& files);
