/*
 * Splits versions at their points and compares the parts as numbers, so 5.10 against 5.9 gives 1.
 */
#include "suite/setup/_setup/versions.h"

#include "suite/basekit/text.h"

static CStringArray partsOf(const CString& version) {
  CStringArray parts;
  StringToStringArray(version, parts, '.');
  return parts;
}

int compareCommonParts(const CString& first, const CString& second) {
  const CStringArray parts = partsOf(first), others = partsOf(second);
  for (int i = 0; i < parts.GetSize() && i < others.GetSize(); ++i)
    if (const int difference = std::atoi(parts[i]) - std::atoi(others[i])) return difference;
  return 0;
}

int compareVersions(const CString& first, const CString& second) {
  const int difference = compareCommonParts(first, second);
  // With equal common parts the count decides: 5.0.1 against 5.0 gives 3 - 2 = 1, 5.0 against 5.0
  // gives 0.
  return difference ? difference
                    : static_cast<int>(partsOf(first).GetSize() - partsOf(second).GetSize());
}
