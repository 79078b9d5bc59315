#include "suite/signon/access_number_changes.h"

#include "platform/kernel/files/origin.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/signon/resource.h"

namespace {

constexpr char listTimeValue[] = "PhoneListTime";

// All that is dialed, with the country.
CString digitsOf(const CPhoneNumber& number) {
  CString digits;
  number.GetCanonical(digits);
  return digits;
}
bool dialsOther(const CPhoneNumber& number, const CPhoneNumber& other) {
  return digitsOf(number) != digitsOf(other);
}

class Changes {
 public:
  // `isProtected`: nobody can have changed the list on its way.
  Changes(CEDialog& owner, CPhoneList& list, BOOL isProtected)
      : m_owner(owner), m_list(list), m_bMayDialOthers(isProtected) {}

  void Take() {
    CStringArray names;
    CLocation::GetLocations(names, TRUE);
    for (int i = 0; i < names.GetSize(); ++i) {
      CLocation location;
      if (location.Load(names[i]) != 0) continue;
      CDevice device;
      location.GetDevice(device);
      if (device.RequiresPOPPhoneNumbers()) m_locations.push_back(location);
    }
    if (!m_bMayDialOthers) m_bMayDialOthers = MayDialOthers();
    for (std::size_t i = 0; i < m_locations.size(); ++i) {
      CLocation::Numbers numbers;
      m_locations[i].GetPhoneNumbers(numbers);
      for (int number = static_cast<int>(numbers.GetSize()) - 1; number >= 0; --number) {
        const CPhoneNumber* const row = Find(numbers[number].m_dwID);
        if (!row || (!m_bMayDialOthers && dialsOther(numbers[number], *row))) continue;
        Replace(i, *row);
        if (row->m_lSelectionMsgID) Tell(i, *row);
        // A dialog may have changed them.
        m_locations[i].GetPhoneNumbers(numbers);
        number = std::min(number, static_cast<int>(numbers.GetSize()));
      }
    }
  }

 private:
  const CPhoneNumber* Find(DWORD id) const {
    for (int i = 0; id && i < m_list.GetSize(); ++i)
      if (m_list[i].m_dwID == id) return &m_list[i];
    return nullptr;
  }

  // Whoever sat in the line could have any number dialed.
  bool MayDialOthers() const {
    CString changes;
    for (const CLocation& location : m_locations) {
      CLocation::Numbers numbers;
      location.GetPhoneNumbers(numbers);
      for (int i = 0; i < numbers.GetSize(); ++i) {
        const CPhoneNumber* const row = Find(numbers[i].m_dwID);
        if (!row || !dialsOther(numbers[i], *row)) continue;
        const CString change = numbers[i].m_strCity + ": " + digitsOf(*row) + " in place of " +
                               digitsOf(numbers[i]) + "\n";
        if (changes.Find(change) < 0) changes += change;
      }
    }
    CString text;
    AfxFormatString1(text, IDS_OTHER_NUMBERS, changes);
    return changes.IsEmpty() ||
           m_owner.EMessageBox(text, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
  }

  void Replace(std::size_t place, const CPhoneNumber& row) {
    CLocation::Numbers numbers;
    m_locations[place].GetPhoneNumbers(numbers);
    for (int i = 0; i < numbers.GetSize(); ++i)
      if (numbers[i].m_dwID == row.m_dwID) numbers[i] = row;
    m_locations[place].SetPhoneNumbers(numbers);
    static_cast<void>(m_locations[place].Save());  // else the old one is dialed on
  }

  // False: the location doesn't have it.
  bool Remove(std::size_t place, const CPhoneNumber& row) {
    CLocation::Numbers numbers;
    m_locations[place].GetPhoneNumbers(numbers);
    BOOL removed = FALSE;
    for (int i = static_cast<int>(numbers.GetSize()) - 1; i >= 0; --i) {
      if (numbers[i].m_dwID != row.m_dwID) continue;
      numbers.RemoveAt(i);
      removed = TRUE;
    }
    m_locations[place].SetPhoneNumbers(numbers);
    static_cast<void>(m_locations[place].Save());  // else the old one is dialed on
    return removed;
  }

  bool HasNumber(std::size_t place, const CPhoneNumber& row) const {
    CLocation::Numbers numbers;
    m_locations[place].GetPhoneNumbers(numbers);
    for (int i = 0; i < numbers.GetSize(); ++i)
      if (numbers[i].m_dwID == row.m_dwID) return true;
    return false;
  }

  // The provider's message about the number, once, and what follows from the number's state: one
  // that is no longer served leaves all locations, one that moved leaves them one by one.
  void Tell(std::size_t place, const CPhoneNumber& row) {
    const auto message = static_cast<DWORD>(row.m_lSelectionMsgID);
    const CString name = m_locations[place].m_entry.m_strName;
    const CString text = TextOf(row, name);
    if (text.IsEmpty() || GetDisplayedPopMessage(row.m_dwID, message, text)) return;
    m_owner.EMessageBox(text, MB_OK | MB_ICONINFORMATION);

    BOOL othersWait = FALSE;
    const LONG status = row.m_lDeploymentStatus;
    if (status == CPhoneNumber::statusR || status == CPhoneNumber::statusM) {
      Remove(place, row);
      for (std::size_t other = place + 1; other < m_locations.size() && !othersWait; ++other) {
        if (status == CPhoneNumber::statusR)
          Remove(other, row);
        else
          othersWait = HasNumber(other, row);
      }
    }
    CLocation::Numbers left;
    m_locations[place].GetPhoneNumbers(left);
    if (status == CPhoneNumber::statusM || status == CPhoneNumber::statusS || left.IsEmpty()) {
      AddPhoneNumber(name);
      m_locations[place].Load(name);
    }
    if (!othersWait) SetDisplayedPopMessage(row.m_dwID, message, text);
  }

  static CString TextOf(const CPhoneNumber& row, const CString& location) {
    CMapStringToString tokens;
    CString id;
    id.Format("%lu", row.m_dwID);
    tokens.SetAt("{ID}", id);
    tokens.SetAt("{CON}", location);
    tokens.SetAt("{CITY}", row.m_strCity);
    tokens.SetAt("{PHONE}", GetDisplayPhoneNumber(row));
    return GetPopMessage(static_cast<DWORD>(row.m_lSelectionMsgID), &tokens);
  }

  CEDialog& m_owner;
  CPhoneList& m_list;
  std::vector<CLocation> m_locations;
  BOOL m_bMayDialOthers;
};

}  // namespace

void takeAccessNumberChanges(CEDialog& owner) {
  CachePopMessages(TRUE);
  CString file = GetInstallDir();
  QvaPathAppend(file, "phones.txt");
  CFileStatus status;
  if (!CFile::GetStatus(file, status)) return;
  CTime looked;
  CRegistry settings;
  if (!basekit::createKey(settings, HKEY_LOCAL_MACHINE, basekit::dialerKey)) return;
  if (settings.GetValue(listTimeValue, looked) && looked >= status.m_mtime) return;
  CPhoneList list(file);
  if (list.Invoke(FALSE) != 0) return;
  Changes(owner, list, !platform::isFileFromOutside(file.GetString())).Take();
  settings.SetValue(listTimeValue, status.m_mtime);
}
