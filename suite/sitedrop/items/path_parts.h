// Parts of local and remote paths.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"

// Behind the last separator; the whole text without one, or when nothing follows it.
CString GetLastPathPart(const CString& path, char separator);
// Of a site's path before the last "/". Otherwise before the last "\", or without one before the
// last "/". "/" instead of nothing.
CString GetParentPath(const CString& path);
// Without the folder in which the provider keeps all web pages.
CString StripWebRoot(const CString& path);
CString withSlash(CString path, char separator);  // exactly one at its end

// Sites may have names that this computer shows in another way, such as "what?.htm". From one side
// to the other, each with its own separators.
CString pathForSite(const CString& localPath);
CString pathForDisk(const CString& sitePath);
// Whether this computer's disks take a name that a server sent. None that leads to another folder.
bool isSafeName(const CString& name);
// For calls to the disk: a name alone may have as many bytes as a whole path usually has.
CString longPath(const CString& path);

// One a line, as many as a message has room for.
CString linesFor(const std::vector<CString>& names);
