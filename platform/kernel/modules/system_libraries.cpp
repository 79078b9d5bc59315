/*
 * Holds one table for the whole process that maps a system library's name to its functions and
 * messages. Registration fills it, the setters mark parts as absent and the lookups read it, under
 * one lock. isSystemLibrary also loads the layer's library that brings a missing one;
 * findSystemExport and findSystemMessage see just what is registered by then.
 */
#include <dlfcn.h>

#include <set>

#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// Looking up or marking a name creates its entry, so an entry alone proves nothing: a library
// counts as present when it has exports. Absent marks may be set before the exports are registered
// and stay in force.
struct SystemLibrary {
  std::vector<ModuleExport> exports;
  std::span<const SystemMessage> messages;
  std::set<std::string> absentFunctions;
  bool absent = false;
};

// Tables come from static objects of many modules: nobody may find this unmade or destroyed.
struct SystemLibraries {
  std::mutex lock;
  std::map<std::string, SystemLibrary> byName;

  static SystemLibraries& instance() {
    static SystemLibraries& libraries = *new SystemLibraries;
    return libraries;
  }
};

// "user32.dll" and "USER32" both give the key USER32.
std::string keyOf(const std::string& name) {
  const std::string key = upperCase(name);
  return key.ends_with(".DLL") ? key.substr(0, key.size() - 4) : key;
}

// The layer's library that brings a system library, where a program may not be linked with it.
void loadProvider(const std::string& key) {
  static const auto& providers = *new std::map<std::string, const char*>{
      {"ADVAPI32", "libplatform-registry.so"},  {"SHLWAPI", "libplatform-registry.so"},
      {"RASAPI32", "libplatform-telephony.so"}, {"RNAPH", "libplatform-telephony.so"},
      {"TAPI32", "libplatform-telephony.so"},   {"SETUPAPI", "libplatform-telephony.so"},
      {"IPHLPAPI", "libplatform-telephony.so"}, {"USER32", "libplatform-messages.so"},
      {"OLE32", "libplatform-com.so"},          {"LINKINFO", "libplatform-shell.so"},
      {"WININET", "libplatform-internet.so"},   {"URLMON", "libplatform-internet.so"},
      {"WINMM", "libplatform-media.so"},        {"MSVFW32", "libplatform-media.so"}};
  // The result of dlopen is not looked at: after a failed load the caller's second check finds no
  // exports. A successful load has run the library's static constructors before it returns, so
  // their registrations are in the table by then.
  const auto provider = providers.find(key);
  if (provider != providers.end())
    dlopen((layerFolder() / provider->second).c_str(), RTLD_NOW | RTLD_GLOBAL);
}

}  // namespace

bool registerSystemLibrary(const std::string& name, std::vector<ModuleExport> exports) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  auto& all = libraries.byName[keyOf(name)].exports;
  // Exports are appended, so several modules can bring parts of one library.
  all.insert(all.end(), exports.begin(), exports.end());
  return true;
}

bool registerSystemMessages(const std::string& name, std::span<const SystemMessage> messages) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  // This replaces an earlier table and keeps a view, not a copy: the array must outlive the
  // lookups.
  libraries.byName[keyOf(name)].messages = messages;
  return true;
}

void setSystemLibraryAbsent(const std::string& name, bool absent) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  libraries.byName[keyOf(name)].absent = absent;
}

void setSystemFunctionAbsent(const std::string& library, const std::string& function, bool absent) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  auto& absentFunctions = libraries.byName[keyOf(library)].absentFunctions;
  if (absent)
    absentFunctions.insert(function);
  else
    absentFunctions.erase(function);
}

bool isLinkedSystemLibrary(const std::string& fileName) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  const SystemLibrary& library = libraries.byName[keyOf(fileName)];
  return !library.exports.empty() && !library.absent;
}

bool isSystemLibrary(const std::string& fileName) {
  if (isLinkedSystemLibrary(fileName)) return true;
  // The lock must be free here. The provider's static objects register their tables under the same
  // lock, which one thread cannot take twice.
  loadProvider(keyOf(fileName));
  return isLinkedSystemLibrary(fileName);
}

FARPROC findSystemExport(const std::string& fileName, LPCSTR nameOrNumber) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  const SystemLibrary& library = libraries.byName[keyOf(fileName)];
  const ModuleExport* found = findExport(library.exports, nameOrNumber);
  // The mark is compared with the name of what was found, so an absent function stays hidden when
  // asked for by number too.
  return found && !library.absentFunctions.contains(found->name) ? found->function : nullptr;
}

const char* findSystemMessage(const std::string& fileName, DWORD code) {
  SystemLibraries& libraries = SystemLibraries::instance();
  std::lock_guard guard(libraries.lock);
  for (const SystemMessage& message : libraries.byName[keyOf(fileName)].messages)
    if (message.code == code) return message.text;
  return nullptr;
}

}  // namespace platform
