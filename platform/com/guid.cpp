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

HRESULT CoCreateGuid(GUID* guid) {
  if (!guid) return E_INVALIDARG;
  if (::getrandom(guid, sizeof *guid, 0) != sizeof *guid) return E_UNEXPECTED;
  guid->Data3 = static_cast<WORD>((guid->Data3 & 0x0FFF) | 0x4000);  // random kind
  guid->Data4[0] = static_cast<BYTE>((guid->Data4[0] & 0x3F) | 0x80);
  return S_OK;
}
