// Accounts as the registration server writes them: "scheme://user:password@host:port/path".
#pragma once

#include "platform/classlib/classlib.h"

// Parts that are missing are empty, a missing port is 0.
struct UrlParts {
  CString scheme;
  CString user;
  CString password;
  CString host;
  CString path;  // without a slash at its ends
  WORD port = 0;

  // A text without "//" and a host leaves everything empty.
  explicit UrlParts(const CString& url);
};

// Runs of the delimiter count as one, empty items are dropped. False for an empty text.
bool tokenize(const char* text, char delimiter, CStringArray& items);
