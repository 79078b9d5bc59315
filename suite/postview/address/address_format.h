// How the text of an address field is tidied: "bob ,smith,,jane" becomes "bob ; smith;; jane".
#pragma once

#include <functional>

#include "suite/postview/address/marked_ranges.h"

struct TFormattedAddresses {
  CString m_strText;
  CMarkedRanges m_ranges;
};
// Answers TRUE with the address of the person that a piece of text stands for.
using FindPersonFunction = std::function<BOOL(const CString& text, TAddress& address)>;

TFormattedAddresses formatAddresses(const CString& text, const CMarkedRanges& ranges,
                                    const FindPersonFunction& findPerson);

// What a field shows for a person.
inline const CString& getShownText(const TAddress& address) {
  return address.m_strDisplayName.IsEmpty() ? address.m_strAddress : address.m_strDisplayName;
}

// What a tip says about a person whose name alone is shown; "" when there is no more to say.
inline CString getAddressTip(const TAddress& address) {
  return address.m_strDisplayName.IsEmpty() || address.m_strAddress.IsEmpty() ||
                 address.m_strDisplayName == address.m_strAddress
             ? CString()
             : address.m_strDisplayName + " <" + address.m_strAddress + ">";
}

// The same for letters of others and the answers to them, where the name may be that of a bank: the
// address beside it always shows. Where there is little room, the name gives way first.
CString getTrueText(const TAddress& address, const std::function<BOOL(const CString&)>& fits = {});

// A name like this is somebody else's.
bool looksLikeAddress(const CString& name);

// "Carl <…" behind the comma of "Miller, Carl <carl@example.org>".
bool isNameOfAddress(std::string_view text);

// Behind the character at this place, behind the quoted name that begins there, or behind a comma
// that follows and belongs to the name.
int skipPart(const CString& text, int place, const CMarkedRanges& ranges,
             const FindPersonFunction& findPerson);

inline bool isAddressDelimiter(char character) { return character == ';' || character == ','; }
