// Address books in the form that every program can export: LDIF.
#pragma once

#include <map>
#include <vector>

#include "platform/classlib/classlib.h"

// Values by the names of their attributes in lower case.
using LdifPerson = std::map<CString, CString>;

// Who has several addresses is several persons, who has none isn't among them, and all have a name.
// Throws a CFileException when the file can't be read.
std::vector<LdifPerson> readLdifFile(const CString& path);
