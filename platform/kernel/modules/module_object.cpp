/*
 * Gives a module, or a file opened for its resources only, its path, functions, resources and
 * DllMain calls. Path and resource list are worked out at the first question and then kept;
 * findResource searches that list, and resourceHandle makes a kernel object for an item. lock_
 * guards this kept state, but attach and detach call DllMain without holding it, so the module's
 * code may ask for its own resources.
 */
#include "platform/kernel/modules/module_object.h"

#include <link.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

std::string hostFile(const link_map* code) {
  // The program itself has no name there.
  if (*code->l_name) return std::filesystem::absolute(code->l_name).lexically_normal();
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error);
}

// Type above, name below: type 2 and name 5 give 0x200000005. The way over 32 unsigned bits keeps
// a negative name from spilling into the type.
std::uint64_t numberKey(int type, int name) {
  return static_cast<std::uint64_t>(static_cast<std::uint32_t>(type)) << 32 |
         static_cast<std::uint32_t>(name);
}

}  // namespace

bool matches(const std::string& text, std::uint16_t number, const ResourceName& wanted) {
  // An empty text marks an item that goes by number, so a numbered question never meets a named
  // item.
  if (wanted.isNumber()) return text.empty() && number == wanted.number();
  return !text.empty() && compareIgnoringCase(text, wanted.text()) == 0;
}

ResourceName plainType(const ResourceName& type) {
  return type.isNumber() ? ResourceName(plainResourceType(type.number())) : type;
}

Module::Module(std::string path, std::vector<BYTE> resourceFile)
    : path_(std::move(path)), file_(std::move(resourceFile)) {
  image_.resources = file_;
}

// Files that were only read for their resources are never detached.
Module::~Module() { forgetResourceHandles(); }

std::string Module::path() {
  std::lock_guard guard(lock_);
  if (path_.empty()) path_ = modulePath(hostFile(code_));
  return path_;
}

std::string Module::fileName() { return fileNameOf(path()); }

const ModuleExport* findExport(std::span<const ModuleExport> exports, LPCSTR nameOrNumber) {
  const bool byNumber = IS_INTRESOURCE(nameOrNumber);
  const auto number = reinterpret_cast<std::uintptr_t>(nameOrNumber);
  // Number 0 means that an export has none. Names are compared only when the argument is no
  // number, or strcmp would read at that address.
  for (const ModuleExport& item : exports)
    if (byNumber ? item.number != 0 && item.number == number
                 : std::strcmp(item.name, nameOrNumber) == 0)
      return &item;
  return nullptr;
}

FARPROC Module::findFunction(LPCSTR nameOrNumber) {
  if (system_) return findSystemExport(fileName(), nameOrNumber);
  const ModuleExport* found = findExport(image_.exports, nameOrNumber);
  return found ? found->function : nullptr;
}

const std::vector<ResourceItem>& Module::resources() {
  std::lock_guard guard(lock_);
  if (resources_) return *resources_;
  resources_ = readResources(image_.resources);
  // When nothing could be read, an empty list is kept, so that later questions don't try again.
  if (!resources_) resources_.emplace();
  // numbered_ points into resources_, so that list must not change after this.
  for (const ResourceItem& item : *resources_)
    if (item.typeText.empty() && item.nameText.empty())
      numbered_.emplace(numberKey(item.type, item.name), &item);
  return *resources_;
}

const ResourceItem* Module::findResource(const ResourceName& type, const ResourceName& name) {
  // Must come before the search by number, as it also fills numbered_.
  const auto& items = resources();
  const ResourceName plain = plainType(type);
  if (plain.isNumber() && name.isNumber()) {
    const auto found = numbered_.find(numberKey(plain.number(), name.number()));
    return found == numbered_.end() ? nullptr : found->second;
  }
  for (const ResourceItem& item : items)
    if (matches(item.nameText, item.name, name) && matches(item.typeText, item.type, plain))
      return &item;
  return nullptr;
}

HRSRC Module::resourceHandle(const ResourceItem* item) {
  std::lock_guard guard(lock_);
  for (const auto& [known, number] : resourceHandles_)
    if (known == item) return number;
  // A bitmap's raw data are the packed form.
  const bool isBitmap = item->type == bitmapType && item->data.size() > bitmapFileHead;
  const auto data = isBitmap ? item->data.subspan(bitmapFileHead) : item->data;
  const HRSRC made(addObject(std::make_shared<ResourceData>(data)));
  resourceHandles_.emplace_back(item, made);
  return made;
}

void Module::callDllMain(DWORD reason, bool& accepted) {
  // Without a dllMain `accepted` keeps the caller's value, so attach succeeds.
  if (image_.dllMain) accepted = image_.dllMain(handle, reason, nullptr) != FALSE;
}

bool Module::attach() {
  // Set before DllMain runs, so a module that refused still gets DLL_PROCESS_DETACH when detach is
  // called.
  attached_ = true;
  inUse_ = holdFileInUse(path());
  bool accepted = true;
  if (image_.armDetach) image_.armDetach();
  callDllMain(DLL_PROCESS_ATTACH, accepted);
  return accepted;
}

void Module::detach() {
  if (!attached_) return;
  // Cleared first, so that a second call, even from within DllMain, does nothing. File and handles
  // are given up only after DllMain, which may still use them.
  attached_ = false;
  bool ignored = true;
  callDllMain(DLL_PROCESS_DETACH, ignored);
  inUse_.reset();
  forgetResourceHandles();
}

void Module::forgetResourceHandles() {
  std::lock_guard guard(lock_);
  for (const auto& [item, number] : resourceHandles_) removeObject(number);
  resourceHandles_.clear();
}

}  // namespace platform
