// What the tree of locations shows: a location, or one of its access numbers.
#pragma once

#include "suite/accessbook/location.h"

// A tree item's data; the page owns it.
struct CLocationTreeItem {
  CLocation location;
  CPhoneNumber number;
  bool isNumber = false;
  bool isChanged = false;  // and not saved yet

  explicit CLocationTreeItem(const CLocation& shown) : location(shown) {}
  CLocationTreeItem(const CLocation& parent, const CPhoneNumber& shown)
      : location(parent), number(shown), isNumber(true) {}

  CString GetText() const;
  int GetImage() const;
};

CDevice deviceOf(const CLocation& location);
bool needsNumbers(const CLocation& location);
