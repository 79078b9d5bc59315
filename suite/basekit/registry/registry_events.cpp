#include "suite/basekit/registry/registry_events.h"

#include "suite/basekit/files/install_log.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

struct Value {
  CRegistry::KeyValueTypes type = CRegistry::typeNone;
  std::vector<BYTE> data;
};

bool readWhole(CRegistry& key, const CString& name, Value& value) {
  DWORD size = 0;
  if (!key.QueryValue(name, value.type, nullptr, size) && key.GetErrorCode() != ERROR_MORE_DATA)
    return false;
  value.data.resize(size + 1);
  if (!key.QueryValue(name, value.type, value.data.data(), size)) return false;
  value.data.resize(size);
  return true;
}

// Whether it can stand in a line of the log.
bool isPlainText(const Value& value) {
  const std::string_view bytes(reinterpret_cast<const char*>(value.data.data()), value.data.size());
  return value.type == CRegistry::typeString && bytes.ends_with('\0') &&
         bytes.find_first_of(std::string_view("\r\n\0", 3)) == bytes.size() - 1;
}

CString toHex(const Value& value) {
  std::string text = std::to_string(value.type) + ":";
  for (const BYTE byte : value.data)
    for (const int digit : {byte >> 4, byte & 15}) text += "0123456789abcdef"[digit];
  return CString(text);
}

Value fromHex(const CString& text) {
  Value value;
  value.type = static_cast<CRegistry::KeyValueTypes>(std::strtoul(text, nullptr, 10));
  const CString digits = text.Mid(text.Find(':') + 1);
  for (int at = 0; at + 1 < digits.GetLength(); at += 2)
    value.data.push_back(static_cast<BYTE>(std::strtoul(digits.Mid(at, 2), nullptr, 16)));
  return value;
}

void takeBackKey(CRegistry& registry, const CString& key, bool isOfOthersToo) {
  if (isOfOthersToo && (!registry.OpenKey(key) || !registry.QueryInfo() ||
                        registry.GetNumberOfSubkeys() || registry.GetNumberOfValues()))
    return;
  registry.DeleteKey(key);
}

void restore(CRegistry& key, const CString& name, const CString& former, bool isHex) {
  if (!isHex) {
    key.SetValue(name, former);
    return;
  }
  Value value = fromHex(former);
  const auto size = static_cast<DWORD>(value.data.size());
  value.data.push_back(0);  // never without an address
  key.SetValue(name, value.type, value.data.data(), size);
}

// The name may hold "=" too: of the names that the line can mean, the longest that exists is the
// one.
void takeBackValue(CRegistry& key, const CString& line, bool isHex) {
  for (int length = line.GetLength(); length >= 0; --length) {
    if (length < line.GetLength() && line[length] != '=') continue;
    const CString name = line.Left(length);
    Value present;
    if (!readWhole(key, name, present)) continue;
    if (length == line.GetLength())
      key.DeleteValue(name);
    else
      restore(key, name, line.Mid(length + 1), isHex);
    return;
  }
}

}  // namespace

void basekit::logNewKeys(CRegistry& root, const CString& path, const CString& key,
                         const CString& log) {
  if (root.OpenKey(key, CRegistry::permissionRead)) return;
  const int start = path.GetLength() - key.GetLength();
  for (int end = key.Find('\\'); end >= 0; end = key.Find('\\', end + 1)) {
    if (root.OpenKey(key.Left(end), CRegistry::permissionRead)) continue;
    LogInstallEvent(log, DWORD{installEventKeyCreated} | registryEventKeyOfOthersToo,
                    path.Left(start + end));
  }
  LogInstallEvent(log, installEventKeyCreated, path);
}

void basekit::logValueChange(CRegistry& key, const CString& name, const CString& log) {
  CString text = key.GetRegistryName() + "\\" + key.GetKeyName() + "\\" + name;
  DWORD event = installEventValueWritten;
  if (Value former; readWhole(key, name, former)) {
    const bool isPlain = isPlainText(former);
    if (!isPlain) event |= registryEventFormerValueIsHex;
    text += "=" +
            (isPlain ? CString(reinterpret_cast<const char*>(former.data.data())) : toHex(former));
  }
  LogInstallEvent(log, event, text);
}

void takeBackRegistryEvent(DWORD event, const CString& text) {
  CString path = text, line;
  if (event & installEventValueWritten) {
    const int sign = text.Find('=');
    const int end = (sign < 0 ? text : text.Left(sign)).ReverseFind('\\');
    if (end < 0) return;
    path = text.Left(end);
    line = text.Mid(end + 1);
  }
  HKEY root{};
  CString key;
  SeparateRootAndKey(path, &root, key);
  CRegistry registry;
  if (!root || key.IsEmpty() || !registry.Connect(root)) return;
  if (event & installEventKeyCreated)
    takeBackKey(registry, key, event & registryEventKeyOfOthersToo);
  else if (registry.OpenKey(key))
    takeBackValue(registry, line, event & registryEventFormerValueIsHex);
}
