#include "platform/com/guid.h"

#include <sys/random.h>

#include "platform/com/automation.h"
#include "platform/com/com.h"
#include "platform/com/registry_text.h"

namespace platform {

std::string guidText(const GUID& guid) {
  char text[39];
  const BYTE* d = guid.Data4;
  std::snprintf(text, sizeof text, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1,
                guid.Data2, guid.Data3, d[0], d[1], d[2], d[3], d[4], d[5], d[6], d[7]);
  return text;
}

namespace {

std::string narrow(LPCOLESTR text) {
  std::string result;
  for (; text && *text; ++text) result += *text < 0x80 ? static_cast<char>(*text) : '?';
  return result;
}

LPOLESTR taskText(const std::string& text) {
  auto* copy = static_cast<LPOLESTR>(CoTaskMemAlloc((text.size() + 1) * sizeof(OLECHAR)));
  if (copy) {
    std::copy(text.begin(), text.end(), copy);
    copy[text.size()] = 0;
  }
  return copy;
}

}  // namespace
}  // namespace platform

using namespace platform;

HRESULT CLSIDFromProgID(LPCSTR name, CLSID* clsid) {
  if (!name || !clsid) return E_INVALIDARG;
  *clsid = {};
  // A name may lead to the one of its current version only.
  std::string text = classesText(std::string(name) + "\\CLSID");
  if (text.empty()) {
    const std::string current = classesText(std::string(name) + "\\CurVer");
    if (!current.empty()) text = classesText(current + "\\CLSID");
  }
  return !text.empty() && parseGuid(text, *clsid) ? S_OK : CO_E_CLASSSTRING;
}

HRESULT CLSIDFromProgID(LPCOLESTR name, CLSID* clsid) {
  return CLSIDFromProgID(narrow(name).c_str(), clsid);
}

HRESULT CLSIDFromString(LPCSTR text, CLSID* clsid) {
  if (!clsid) return E_INVALIDARG;
  *clsid = {};
  if (!text || !*text) return text ? CO_E_CLASSSTRING : S_OK;  // null names the null class
  if (*text != '{') return CLSIDFromProgID(text, clsid);
  GUID result{};
  if (!parseGuid(text, result)) return CO_E_CLASSSTRING;
  *clsid = result;
  return S_OK;
}

HRESULT CLSIDFromString(LPCOLESTR text, CLSID* clsid) {
  return CLSIDFromString(text ? narrow(text).c_str() : nullptr, clsid);
}

HRESULT IIDFromString(LPCOLESTR text, IID* iid) {
  if (!iid) return E_INVALIDARG;
  *iid = {};
  GUID result{};
  if (text && !parseGuid(narrow(text), result)) return CO_E_IIDSTRING;
  *iid = result;
  return S_OK;
}

HRESULT StringFromCLSID(REFCLSID clsid, LPOLESTR* text) {
  if (!text) return E_INVALIDARG;
  *text = taskText(guidText(clsid));
  return *text ? S_OK : E_OUTOFMEMORY;
}

HRESULT StringFromIID(REFIID iid, LPOLESTR* text) { return StringFromCLSID(iid, text); }

HRESULT ProgIDFromCLSID(REFCLSID clsid, LPOLESTR* name) {
  if (!name) return E_INVALIDARG;
  *name = nullptr;
  const std::string text = classesText("CLSID\\" + guidText(clsid) + "\\ProgID");
  if (text.empty()) return REGDB_E_CLASSNOTREG;
  *name = taskText(text);
  return *name ? S_OK : E_OUTOFMEMORY;
}

int StringFromGUID2(REFGUID guid, LPOLESTR buffer, int size) {
  const std::string text = guidText(guid);
  const int needed = static_cast<int>(text.size()) + 1;
  if (!buffer || size < needed) return 0;
  std::copy(text.begin(), text.end(), buffer);
  buffer[text.size()] = 0;
  return needed;
}

HRESULT CoCreateGuid(GUID* guid) {
  if (!guid) return E_INVALIDARG;
  if (::getrandom(guid, sizeof *guid, 0) != sizeof *guid) return E_UNEXPECTED;
  guid->Data3 = static_cast<WORD>((guid->Data3 & 0x0FFF) | 0x4000);  // random kind
  guid->Data4[0] = static_cast<BYTE>((guid->Data4[0] & 0x3F) | 0x80);
  return S_OK;
}
