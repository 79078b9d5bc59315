// Library-internal: text files that are read line by line.
#pragma once

#include "platform/classlib/classlib.h"

namespace accessbook {

// Where the list of numbers is and what belongs to it: in the install folder. The running program
// may be another one, such as setup on its medium.
CString installedPath(const char* file);
// 0, or the cause of the failure.
LONG openText(CStdioFile& file, const CString& path);
// Shows the file error's box and frees it; gives the system's error.
LONG reportAndDelete(CFileException* exception);

}  // namespace accessbook
