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

TFormattedAddresses FormatAddresses(const CString& text, const CMarkedRanges& ranges,
                                    const FindPersonFunction& findPerson);

// What a field shows for a person.
inline const CString& GetShownText(const TAddress& address) {
  return address.m_strDisplayName.IsEmpty() ? address.m_strAddress : address.m_strDisplayName;
}

inline BOOL IsAddressDelimiter(char character) { return character == ';' || character == ','; }
