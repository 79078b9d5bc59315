// The two lists of the Sign On window, profiles and locations: their entries and pictures.
#pragma once

#include "suite/profilestore/profilestore.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/skinframe/skinframe.h"

enum ListImage {
  imageOffline = 0,
  imageNetwork = 1,
  imageModem = 3,
  imageProfile = 4,
  imageEntry = 6,
  imageNew = 7,
  imageWireless = 8,
};

inline CString stringOf(UINT id) { return CString(MAKEINTRESOURCE(id)); }

inline int addItem(CComboBoxEx& list, const CString& text, ListImage image, LPARAM data) {
  CString copy(text);
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_LPARAM;
  item.iItem = -1;
  item.pszText = copy.GetBuffer();
  item.iImage = item.iSelectedImage = image;
  item.lParam = data;
  return list.InsertItem(&item);
}

inline CString selectedText(const CComboBoxEx& list) {
  CString text;
  const int index = list.GetCurSel();
  if (index >= 0) list.GetLBText(index, text);
  return text;
}

inline bool isProfile(const CString& name) { return !name.IsEmpty() && CProfile().Load(name) == 0; }

// A profile's entry stands for the profile.
inline CString profileOfEntry(const CString& entry) {
  constexpr int prefix = sizeof CPhoneBookEntry::profilePrefix - 1;
  const CString name =
      entry.Left(prefix) == CPhoneBookEntry::profilePrefix ? entry.Mid(prefix) : CString();
  return isProfile(name) ? name : CString();
}
