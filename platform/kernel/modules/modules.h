// Modules: programs (.exe), libraries (.dll) and files that hold only resources. A module is one
// of our own binaries under its Windows name; the build (tools/build/suite_module.cmake) gives it a
// ModuleImage that tells the layer what it exports and which resources it has.
//
// Where modules are: installed ones lie on a drive, usually below "C:\Program Files", and know
// themselves by that path. A program that is run from the build folder sees that folder as
// "C:\Program Files\<folder>" (platform::modulePath), so it finds its libraries beside itself and
// nothing else differs. The layer's own libraries are found by the place they were built or
// installed to, also by a program that was copied somewhere else.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

// --- What the build lays into each module ---

struct ModuleExport {
  const char* name;
  WORD number;  // 0: by name only
  FARPROC function;
};

using DllMainFunction = BOOL (*)(HINSTANCE module, DWORD reason, LPVOID reserved);

struct ModuleImage {
  std::span<const ModuleExport> exports;  // lies in the module, also when it is empty
  std::span<const BYTE> resources;
  DllMainFunction dllMain;  // null: none
  void (*armDetach)();      // makes the module's ModuleDetacher
};

class Module;

// Announces a module before any other object of it is made, and takes it out as the last.
class ModuleRegistration {
 public:
  explicit ModuleRegistration(const ModuleImage& image);
  ~ModuleRegistration();
  ModuleRegistration(const ModuleRegistration&) = delete;
  ModuleRegistration& operator=(const ModuleRegistration&) = delete;

 private:
  friend class ModuleDetacher;
  std::shared_ptr<Module> module_;
};

// Made when the module is attached: as its last static object it is the first to be destroyed, and
// detaches the module while all others are still there.
class ModuleDetacher {
 public:
  explicit ModuleDetacher(const ModuleRegistration& registration) : module_(registration.module_) {}
  ~ModuleDetacher();
  ModuleDetacher(const ModuleDetacher&) = delete;
  ModuleDetacher& operator=(const ModuleDetacher&) = delete;

 private:
  std::shared_ptr<Module> module_;
};

// --- Which module is this? ---

// The module whose code or static data holds the address; the program for the layer's own.
HMODULE moduleOf(const void* address);
// The module that this source file was linked into.
[[maybe_unused]] static HMODULE thisModule() {
  static const char here = 0;
  return moduleOf(&here);
}

// Called after a module was detached, while its code is still there: whatever it registered with
// the layer (window classes, run-time classes, resource chains) must go now.
void onModuleGone(std::function<void(HMODULE)> handler);

// --- System libraries (KERNEL32, RASAPI32 …) ---

// Functions that LoadLibrary and GetProcAddress find under the name of a system library; the name
// is given without ".dll" and matches in any case. Several tables may add to one library. Usually
// called by a static object of the layer's module that offers them.
bool registerSystemLibrary(const std::string& name, std::vector<ModuleExport> exports);
template <class Result, class... Arguments>
ModuleExport systemExport(const char* name, Result (*function)(Arguments...), WORD number = 0) {
  return {name, number, reinterpret_cast<FARPROC>(function)};
}
// The message table of a system library, for FormatMessage. It must stay where it is.
struct SystemMessage {
  DWORD code;
  const char* text;
};
bool registerSystemMessages(const std::string& name, std::span<const SystemMessage> messages);
// For tests of what happens without it: loading it fails, GetModuleHandle doesn't know it. With a
// function's name, only that function is missing.
void setSystemLibraryAbsent(const std::string& name, bool absent);
void setSystemFunctionAbsent(const std::string& library, const std::string& function, bool absent);

}  // namespace platform

inline constexpr DWORD DLL_PROCESS_DETACH = 0;
inline constexpr DWORD DLL_PROCESS_ATTACH = 1;
inline constexpr DWORD DONT_RESOLVE_DLL_REFERENCES = 0x1;
inline constexpr DWORD LOAD_LIBRARY_AS_DATAFILE = 0x2;
inline constexpr DWORD LOAD_WITH_ALTERED_SEARCH_PATH = 0x8;

// A module may define this (plain C name). It is called with DLL_PROCESS_ATTACH once its static
// objects are there, and with DLL_PROCESS_DETACH before they go. FALSE at attach refuses the load.
extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID reserved);

// ".dll" is added to a name without an extension. Without a folder it is a loaded module of that
// name, a system library, or a file in the program's folder, the current folder, the system and
// Windows folders and PATH. Loading it again gives the same handle; each load needs its
// FreeLibrary. A module that is loaded can't be overwritten or deleted.
HMODULE LoadLibrary(LPCSTR name);
// As a data file: resources only, no code runs. With the altered search path the libraries beside
// the module are found first; that is always so here.
HMODULE LoadLibraryEx(LPCSTR name, HANDLE reserved, DWORD flags);
BOOL FreeLibrary(HMODULE module);
// By name (exact) or number (MAKEINTRESOURCE), only what the module itself exports.
FARPROC GetProcAddress(HMODULE module, LPCSTR nameOrNumber);
// Null: the program. Adds no reference.
HMODULE GetModuleHandle(LPCSTR name);
// The length without the closing zero; a small buffer gets a cut text and
// ERROR_INSUFFICIENT_BUFFER.
DWORD GetModuleFileName(HMODULE module, LPSTR buffer, DWORD size);
