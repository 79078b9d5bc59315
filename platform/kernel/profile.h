// INI files. A name without a folder lies in the Windows folder. Sections and keys match without
// regard to case; a section's name is everything between its brackets, blanks included. A change
// replaces the file in one step; comments, order and repeated keys stay as they are.
#pragma once

#include "platform/kernel/types.h"

// Without a section, or without a key, all names come as a list that ends with an empty one.
// Returns the length without the closing zeros; a small buffer gets as much as fits.
DWORD GetPrivateProfileString(LPCSTR section, LPCSTR key, LPCSTR fallback, LPSTR buffer, DWORD size,
                              LPCSTR file);
UINT GetPrivateProfileInt(LPCSTR section, LPCSTR key, INT fallback, LPCSTR file);
// The section's lines as they stand in the file, those without "=" and comments included.
DWORD GetPrivateProfileSection(LPCSTR section, LPSTR buffer, DWORD size, LPCSTR file);

// Without a value the first line with that key goes, without a key the whole section.
BOOL WritePrivateProfileString(LPCSTR section, LPCSTR key, LPCSTR value, LPCSTR file);
// Puts the list of lines in place of the section's.
BOOL WritePrivateProfileSection(LPCSTR section, LPCSTR lines, LPCSTR file);

// The same for WIN.INI.
DWORD GetProfileString(LPCSTR section, LPCSTR key, LPCSTR fallback, LPSTR buffer, DWORD size);
UINT GetProfileInt(LPCSTR section, LPCSTR key, INT fallback);
BOOL WriteProfileString(LPCSTR section, LPCSTR key, LPCSTR value);
