/*
 * Turns a module, a type and a name into resource bytes, parsed records or text. The typed readers
 * go through load, which takes the bytes from find and hands them to decode; raw files and strings
 * use find directly. The classic resource calls go by handle instead: FindResource provides it,
 * and LoadResource, LockResource and SizeofResource look it up in the object table, so
 * FindResource has to come first.
 */
#include "platform/kernel/modules/resources.h"

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/modules/module_object.h"

namespace platform {
namespace {

ResourceName fromItem(const ResourceItem& item) {
  return item.nameText.empty() ? ResourceName(item.name) : ResourceName(item.nameText.c_str());
}

// An empty result comes with the error that says what was missing.
std::span<const BYTE> find(HMODULE module, const ResourceName& type, const ResourceName& name) {
  const auto object = findModule(module);
  if (!object) return {};
  const ResourceItem* item = object->findResource(type, name);
  if (!item) SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
  return item ? item->data : std::span<const BYTE>();
}

template <class Record>
bool load(HMODULE module, LPCSTR type, const ResourceName& name, Record& record) {
  const auto data = find(module, type, name);
  // A miss is a null pointer, not a length of zero, so an empty resource that has a place in
  // memory still goes to decode.
  if (!data.data()) return false;
  if (decode(data, record)) return true;
  SetLastError(ERROR_INVALID_DATA);
  return false;
}

}  // namespace

// "#123" is the number 123, as in the classic calls.
ResourceName::ResourceName(LPCSTR nameOrNumber) {
  // Small numbers are tested first, as such a pointer must not be read: null becomes number 0 and
  // MAKEINTRESOURCE(5) number 5. After "#", atoi gives 0 when no digits follow.
  if (IS_INTRESOURCE(nameOrNumber))
    value_ = static_cast<int>(reinterpret_cast<std::uintptr_t>(nameOrNumber));
  else if (*nameOrNumber == '#')
    value_ = std::atoi(nameOrNumber + 1);
  else
    value_ = std::string(nameOrNumber);
}

std::shared_ptr<const DialogTemplate> loadDialogTemplate(HMODULE module, const ResourceName& name) {
  const auto dialog = std::make_shared<DialogTemplate>();
  return load(module, RT_DIALOG, name, *dialog) ? dialog : nullptr;
}

std::shared_ptr<const MenuTemplate> loadMenuTemplate(HMODULE module, const ResourceName& name) {
  const auto menu = std::make_shared<MenuTemplate>();
  return load(module, RT_MENU, name, *menu) ? menu : nullptr;
}

std::vector<AcceleratorTemplate> loadAcceleratorTemplate(HMODULE module, const ResourceName& name) {
  std::vector<AcceleratorTemplate> accelerators;
  if (!load(module, RT_ACCELERATOR, name, accelerators)) accelerators.clear();
  return accelerators;
}

std::span<const BYTE> loadResourceFile(HMODULE module, const ResourceName& type,
                                       const ResourceName& name) {
  return find(module, type, name);
}

bool loadResourceString(HMODULE module, UINT id, std::string& text) {
  // One resource holds one string under its own id, so its bytes are the text. On a miss, text
  // keeps what it had.
  const auto data = find(module, RT_STRING, static_cast<int>(id));
  if (!data.data()) return false;
  text.assign(data.begin(), data.end());
  return true;
}

std::vector<ResourceName> resourceNames(HMODULE module, const ResourceName& type) {
  std::vector<ResourceName> names;
  const auto object = findModule(module);
  if (!object) return names;
  const ResourceName plain = plainType(type);
  for (const ResourceItem& item : object->resources())
    if (matches(item.typeText, item.type, plain)) names.push_back(fromItem(item));
  return names;
}

}  // namespace platform

using namespace platform;

HRSRC FindResource(HMODULE module, LPCSTR name, LPCSTR type) {
  const auto object = findModule(module);
  if (!object) return nullptr;
  if (const ResourceItem* item = object->findResource(type, name))
    return object->resourceHandle(item);
  SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
  return nullptr;
}

HGLOBAL LoadResource(HMODULE, HRSRC resource) {
  // The data handle is the resource handle's number again, so LockResource finds the same object
  // and nothing is copied.
  if (findObject<ResourceData>(resource)) return HGLOBAL(resource.number());
  SetLastError(ERROR_INVALID_HANDLE);
  return nullptr;
}

LPVOID LockResource(HGLOBAL data) {
  const auto object = findObject<ResourceData>(data);
  return object ? const_cast<BYTE*>(object->data.data()) : nullptr;
}

DWORD SizeofResource(HMODULE, HRSRC resource) {
  const auto object = findObject<ResourceData>(resource);
  if (!object) SetLastError(ERROR_INVALID_HANDLE);
  return object ? static_cast<DWORD>(object->data.size()) : 0;
}

int LoadString(HINSTANCE module, UINT id, LPSTR buffer, int size) {
  std::string text;
  // With no room the buffer stays untouched; from here on there is at least one byte for the
  // closing zero.
  if (size <= 0) return 0;
  if (!platform::loadResourceString(module, id, text)) {
    *buffer = 0;
    return 0;
  }
  return static_cast<int>(platform::copyToBuffer(text, buffer, static_cast<std::size_t>(size)));
}
