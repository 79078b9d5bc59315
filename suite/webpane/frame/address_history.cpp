#include "suite/webpane/frame/address_history.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/provider/provider.h"
#include "suite/webpane/texts.h"

namespace {

constexpr char separator[] = "://";

CString keyOf(const CString& profile, const char* list) {
  return CString(basekit::dialerKey) + "\\Profiles\\" + profile + "\\" + list;
}

CString entryName(int index) {
  CString name;
  name.Format("Url%d", index);
  return name;
}

// "http://" and "host/page"; without a scheme the first part is empty.
struct Parts {
  CString scheme;
  CString rest;
  explicit Parts(const CString& address) : rest(address) {
    const int end = address.Find(separator);
    if (end < 0) return;
    scheme = address.Left(end + 3);
    rest = address.Mid(end + 3);
  }
};

CString cutAtNextSlash(const CString& address, int from) {
  for (int i = from; i < address.GetLength(); ++i)
    if (address[i] == '/' || address[i] == '\\') return address.Left(i + 1);
  return address;
}

}  // namespace

// ---- Stored lists ------------------------------------------------------------------------------

std::vector<CString> readAddresses(const CString& profile, const char* list) {
  const CRegistryTransaction oneState;
  std::vector<CString> addresses;
  CRegistry registry;
  DWORD count = 0;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(profile, list),
                        CRegistry::permissionRead) ||
      !registry.GetValue("Num URL", count))
    return addresses;
  constexpr DWORD most = 2000;
  for (DWORD i = 0; i < std::min(count, most); ++i)
    if (CString address; registry.GetValue(entryName(static_cast<int>(i)), address))
      addresses.push_back(address);
  return addresses;
}

void writeAddresses(const CString& profile, const char* list,
                    const std::vector<CString>& addresses) {
  CRegistryTransaction change;
  CRegistry registry;
  if (profile.IsEmpty() || !basekit::createKey(registry, HKEY_LOCAL_MACHINE, keyOf(profile, list)))
    return;
  registry.SetValue("Num URL", static_cast<DWORD>(addresses.size()));
  for (int i = 0; i < static_cast<int>(addresses.size()); ++i)
    registry.SetValue(entryName(i), addresses[static_cast<std::size_t>(i)]);
  change.commitIfPossible();
}

void forgetAddresses(const CString& profile, const char* list) {
  CRegistryTransaction change;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(profile, list))) return;
  registry.SetValue("Num URL", DWORD{0});
  for (int i = 0; registry.DeleteValue(entryName(i)); ++i) {
  }
  change.commitIfPossible();
}

DWORD readLimit(const CString& profile, const char* name, DWORD most, DWORD usual) {
  const CString key = keyOf(profile, "Browser");
  const DWORD limit = basekit::readNumber(key, name);
  if (limit >= 1 && limit <= most) return limit;
  if (!profile.IsEmpty()) basekit::noteValue(HKEY_LOCAL_MACHINE, key, name, usual);
  return usual;
}

// ---- Visited addresses -------------------------------------------------------------------------

CAddressHistory& CAddressHistory::Get() {
  static CAddressHistory history;
  return history;
}

void CAddressHistory::Load(const CString& profile) {
  const std::lock_guard guard(m_lock);
  m_strProfile = profile;
  m_addresses.RemoveAll();
  m_addresses.SetCapacity(static_cast<int>(readLimit(profile, "Default Cache Size", 2000, 500)));
  const std::vector<CString> stored = readAddresses(profile, visitedAddresses);
  for (auto address = stored.rbegin(); address != stored.rend(); ++address)
    m_addresses.Add(*address);
}

void CAddressHistory::Save() {
  const std::lock_guard guard(m_lock);
  std::vector<CString> addresses;
  for (int i = 0; i < m_addresses.GetSize(); ++i) addresses.push_back(m_addresses.GetRecent(i));
  writeAddresses(m_strProfile, visitedAddresses, addresses);
}

void CAddressHistory::Clear() {
  const std::lock_guard guard(m_lock);
  m_addresses.RemoveAll();
  forgetAddresses(m_strProfile, visitedAddresses);
}

// A page's script would be proposed over another page, and run there.
void CAddressHistory::Add(const CString& address) {
  if (isScriptAddress(address)) return;
  const CString shown = withoutPassword(address);
  const std::lock_guard guard(m_lock);
  for (int i = 0; i < m_addresses.GetSize(); ++i)
    if (m_addresses.GetAt(i).CompareNoCase(shown) == 0) return;
  m_addresses.Add(shown);
}

bool CAddressHistory::Complete(const CString& typed, CString& completion) const {
  const std::lock_guard guard(m_lock);
  const auto count = static_cast<int>(m_addresses.GetSize());
  for (int i = 0; i < count; ++i) {
    const CString& address = m_addresses.GetRecent(i);
    if (!address.view().starts_with(typed.view())) continue;
    completion = cutAtNextSlash(address, typed.GetLength());
    return true;
  }
  const Parts wanted(typed);
  if (wanted.rest.IsEmpty()) return false;
  for (int i = 0; i < count; ++i) {
    const Parts known(m_addresses.GetRecent(i));
    if (!startsWith(known.rest, wanted.rest)) continue;
    if (!wanted.scheme.IsEmpty() && !known.scheme.IsEmpty() &&
        wanted.scheme.CompareNoCase(known.scheme) != 0)
      continue;
    completion = cutAtNextSlash(typed + known.rest.Mid(wanted.rest.GetLength()), typed.GetLength());
    return true;
  }
  return false;
}

// ---- Addresses as texts ------------------------------------------------------------------------

bool IsHttpsURL(const char* address) { return startsWith(address, "https://"); }

bool isScriptAddress(const CString& address) {
  const std::size_t end = address.view().find(':');
  if (end == std::string_view::npos) return false;
  CString scheme;
  for (const char c : address.view().substr(0, end))
    if (static_cast<unsigned char>(c) > ' ') scheme += c;
  return scheme.CompareNoCase("javascript") == 0 || scheme.CompareNoCase("vbscript") == 0;
}

CString withoutScriptScheme(CString address) {
  while (isScriptAddress(address)) address = address.Mid(address.Find(':') + 1).TrimLeft();
  return address;
}

// "C:\My page.htm", "example.com/my page.htm" and "mailto:Ann Lee" are addresses with blanks.
static bool isWords(const CString& text) {
  const CString first = text.SpanExcluding(" \t");
  const int colon = first.Find(':');
  const bool hasScheme = colon >= 0 && colon < first.GetLength() - 1;
  return first != text && first.FindOneOf("/\\") < 0 && !hasScheme && !isScriptAddress(text);
}

CString addressOfTyped(const CString& text) {
  if (!isWords(text)) return text;
  CString page = CProfileReg().GetProfileString("", "Search", ""), words = text;
  if (page.IsEmpty()) page = provider::searchPage;
  for (const auto& [letter, code] :
       {std::pair("%", "%25"), {"&", "%26"}, {"+", "%2B"}, {"#", "%23"}, {"\t", " "}, {" ", "+"}})
    words.Replace(letter, code);
  return page + (page.Find('?') < 0 ? "?q=" : "&q=") + words;
}

CString StripHttpPrefix(const CString& address) {
  constexpr char prefix[] = "http://";
  return startsWith(address, prefix) ? address.Mid(7) : address;
}

int endOfHost(const CString& address) {
  const int host = address.Find(separator);
  return host < 0 ? 0 : host + 3 + address.Mid(host + 3).SpanExcluding("/\\?#").GetLength();
}

CString withoutPassword(const CString& address) {
  const int host = address.Find(separator);
  if (host < 0) return address;
  const int user = host + 3;
  const int length = endOfHost(address) - user;
  const int at = address.Mid(user, length).ReverseFind('@');
  const int colon = address.Mid(user, length).Find(':');
  if (at < 0 || colon < 0 || colon > at) return address;
  return address.Left(user + colon) + address.Mid(user + at);
}
