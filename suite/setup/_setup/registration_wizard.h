// The registration wizard's library, whose functions go by number here.
#pragma once

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/interfaces/enrollwiz.h"

// Loads enrollwiz.dll for as long as the object lives and calls its functions by ordinal. Find
// gives null for a function that it can't get; CreateProfile then reports E_FAIL, while
// ReconfigurePreviousGeneration does nothing.
class RegistrationWizard {
 public:
  // E_FAIL without the library.
  LONG CreateProfile(int mode, CWnd* parent, const char* profile) const {
    const auto create = Find<decltype(::CreateProfile)>(1);
    return create ? create(mode, parent, FALSE, profile) : LONG{E_FAIL};
  }
  void ReconfigurePreviousGeneration() const {
    if (const auto reconfigure = Find<decltype(::ReconfigOldOH)>(3)) reconfigure();
  }

 private:
  template <class Function>
  Function* Find(int number) const {
    // Null beforehand, so that callers can test whether the search filled it in.
    Function* function = nullptr;
    m_library.find(MAKEINTRESOURCE(number), function);
    return function;
  }

  const BoundLibrary m_library{LoadOHLibraryEx("enrollwiz.dll")};
};
