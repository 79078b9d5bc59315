// The start of a library that serves one converter. Its class's source names it once, at the end:
// CONVERTER_LIBRARY(CNSBookmark, "{…}")
#pragma once

#include "platform/com/module.h"
#include "platform/kernel/kernel.h"

#define CONVERTER_LIBRARY(Class, clsid)                                                         \
  static const ClassEntry converterClasses[] = {classEntry<Class>(platform::guid(clsid), 101)}; \
  extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {                      \
    if (reason == DLL_PROCESS_ATTACH) _Module.Init(converterClasses, module);                   \
    if (reason == DLL_PROCESS_DETACH) _Module.Term();                                           \
    return TRUE;                                                                                \
  }
