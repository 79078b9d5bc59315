#include "suite/basekit/suite_version.h"

#include "suite/basekit/text.h"

static CStringArray partsOf(const CString& version) {
  CStringArray parts;
  StringToStringArray(version, parts, '.');
  return parts;
}

int compareVersions(const CString& first, const CString& second) {
  const CStringArray parts = partsOf(first), others = partsOf(second);
  for (int i = 0; i < parts.GetSize() && i < others.GetSize(); ++i)
    if (const int difference = std::atoi(parts[i]) - std::atoi(others[i])) return difference;
  return static_cast<int>(parts.GetSize() - others.GetSize());
}
