// Library-internal: the library's own resources.
#pragma once

#include "platform/windows/framework/framework.h"

inline constexpr char updateCaption[] = "Quorvanta Update Manager 5.0";
inline constexpr char updateHelpFile[] = "PATCHTRAY.HLP";
inline constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";

// Makes the library's resources those of the calling thread, and of the threads that it begins.
// For the length of a scope.
void startLibraries();
#define ENTER_LIBRARY()                        \
  AFX_MANAGE_STATE(AfxGetStaticModuleState()); \
  startLibraries()
