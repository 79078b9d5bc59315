// What stands behind an HMODULE: a program or library in memory, a file that holds only resources,
// or a system library that the layer itself plays.
#pragma once

#include <atomic>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/modules/resource_format.h"
#include "platform/kernel/processes/objects.h"

struct link_map;

namespace platform {

// Compares the type or name of an item.
bool matches(const std::string& text, std::uint16_t number, const ResourceName& wanted);
ResourceName plainType(const ResourceName& type);

// Behind the handles of one resource.
struct ResourceData : KernelObject {
  explicit ResourceData(std::span<const BYTE> bytes) : data(bytes) {}
  std::span<const BYTE> data;
};

// False when nobody offers it or a test took it away.
bool isSystemLibrary(const std::string& fileName);
// The same without looking for who might bring it.
bool isLinkedSystemLibrary(const std::string& fileName);

class Module : public KernelObject {
 public:
  explicit Module(const link_map* code) : code_(code) {}
  Module(std::string path, std::vector<BYTE> resourceFile);
  explicit Module(std::string systemLibrary) : path_(std::move(systemLibrary)), system_(true) {}
  ~Module() override;

  // What the build knows of it; given before anybody else sees the module.
  void describe(const ModuleImage& image) { image_ = image; }

  HMODULE handle;  // set by the list of modules
  // As the host's loader knows it; null for what it didn't load.
  const link_map* code() const { return code_; }
  std::string path();  // in Windows form
  std::string fileName();

  FARPROC findFunction(LPCSTR nameOrNumber);

  // In their listed order; empty for a damaged block.
  const std::vector<ResourceItem>& resources();
  // Null: there is none of that type and name.
  const ResourceItem* findResource(const ResourceName& type, const ResourceName& name);
  // The same number for the same resource, whoever asks.
  HRSRC resourceHandle(const ResourceItem* item);

  // Calls DllMain. False: the module refuses to be loaded.
  bool attach();
  // Calls DllMain and forgets what others got from the module.
  void detach();
  bool attached() const { return attached_; }
  bool isDataFile() const { return !code_ && !system_; }
  bool isAbsent() { return system_ && !isSystemLibrary(fileName()); }

  // The host loader's handles, one for each LoadLibrary; null for what it didn't load.
  std::vector<void*> loads;

 private:
  void callDllMain(DWORD reason, bool& accepted);
  void forgetResourceHandles();

  ModuleImage image_{};
  const link_map* code_ = nullptr;
  std::string path_;
  std::vector<BYTE> file_;
  const bool system_ = false;
  std::shared_ptr<void> inUse_;
  std::atomic<bool> attached_ = false;

  std::mutex lock_;  // of what is made when first asked for
  std::optional<std::vector<ResourceItem>> resources_;
  std::unordered_map<std::uint64_t, const ResourceItem*> numbered_;  // by type and name
  std::vector<std::pair<const ResourceItem*, HRSRC>> resourceHandles_;
};

// The module behind a handle, the program for null. Null with the error set: there is none.
std::shared_ptr<Module> findModule(HMODULE module);
std::shared_ptr<Module> programModule();
// In the order in which they came.
std::vector<std::shared_ptr<Module>> loadedModules();

// Attaches what came into memory since the last time. Returns the first that refuses.
std::shared_ptr<Module> attachNewModules();

const ModuleExport* findExport(std::span<const ModuleExport> exports, LPCSTR nameOrNumber);
FARPROC findSystemExport(const std::string& fileName, LPCSTR nameOrNumber);
// Null: there is none.
const char* findSystemMessage(const std::string& fileName, DWORD code);

// The full Windows path of a file that is named without a folder, as programs and modules are
// searched for. Empty: not found.
std::string searchFile(const std::string& name);
// The file that a full path leads to: the one there, or one that every Windows has in its folders
// and that lies among the layer's own here. Empty: there is none.
std::string fileAt(const std::string& path);
std::string fullPathOf(const std::string& name);  // empty: it can't be one
std::string folderOf(const std::string& path);    // without the closing backslash
std::string fileNameOf(const std::string& path);  // behind the last backslash
bool isFile(const std::string& path);

}  // namespace platform
