// Netscape's files of cookies: a line for each, seven fields between tabs, the name the sixth.
#pragma once

#include "platform/classlib/classlib.h"

namespace basekit {

// The content without the lines that `isUnwanted` names.
template <typename Predicate>
CString withoutCookies(const CString& content, Predicate isUnwanted) {
  CString kept;
  for (int start = 0; start < content.GetLength();) {
    const int end = content.Find('\n', start);
    const CString line = end < 0 ? content.Mid(start) : content.Mid(start, end + 1 - start);
    start += line.GetLength();
    if (!isUnwanted(line)) kept += line;
  }
  return kept;
}

}  // namespace basekit
