// The addresses that were visited, and what they say about one that is being typed.
#pragma once

#include <mutex>

#include "suite/webpane/frame/recycling_array.h"

// One for all windows, kept in the profile that it was loaded for. Any thread may use it.
class CAddressHistory {
 public:
  static CAddressHistory& Get();

  void Load(const CString& profile);
  void Save();   // for the profile that it was loaded for
  void Clear();  // also what is stored
  // An address that is known already keeps its place. Passwords are left out.
  void Add(const CString& address);
  // What the person may be about to type, up to the next slash; false: nothing fits.
  bool Complete(const CString& typed, CString& completion) const;

 private:
  CAddressHistory() = default;

  mutable std::recursive_mutex m_lock;
  CRecyclingArray<CString, const CString&> m_addresses;
  CString m_strProfile;
};

// The stored lists of addresses, below a profile's key. Index 0 comes first in both.
inline constexpr char visitedAddresses[] = "URL Cache";
inline constexpr char typedAddresses[] = "URL List";
std::vector<CString> readAddresses(const CString& profile, const char* list);
void writeAddresses(const CString& profile, const char* list,
                    const std::vector<CString>& addresses);
void forgetAddresses(const CString& profile, const char* list);

bool IsHttpsURL(const char* address);
// As the engine reads an address: it passes over blanks and line ends.
bool isScriptAddress(const CString& address);
// What somebody else has written must not run in the page that shows: its scheme is left out.
CString withoutScriptScheme(CString address);
// Of what a person types: words that are no address are searched for with the account's page.
CString addressOfTyped(const CString& text);
CString StripHttpPrefix(const CString& address);
// "http://ann:secret@host/" without ":secret".
CString withoutPassword(const CString& address);
// Behind "http://www.example.com"; 0 when there is none.
int endOfHost(const CString& address);
// A number of the profile's browser settings that must lie within a range; else it is replaced.
DWORD readLimit(const CString& profile, const char* name, DWORD most, DWORD usual);
