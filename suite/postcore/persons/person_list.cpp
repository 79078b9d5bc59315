/*
 * Keeps an address list in a file of a header and records of equal size, with a copy of the
 * readable, undeleted persons in a map. The ID of a person is the number of the record, so it
 * gives the place in the file, and a deleted record is only marked to keep the later IDs valid.
 * Changes go to the file first, then to the map, then to the windows as notifications. Searches
 * use the map, while GetPerson reads the file. Compaction copies what GetPerson can read into a
 * temporary list and puts that in the old one's place, which gives new IDs.
 */
#include "suite/postcore/persons/person_list.h"

#include <cstring>

#include "platform/kernel/letters.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postcore/persons/typed_address.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

constexpr char listHeader[] = "Qvnt;plist;500";
// Without the zero at the end: 14 bytes, so record 2 begins at 14 + 137 * 2 = 288.
constexpr DWORD headerSize = sizeof listHeader - 1;
constexpr DWORD recordSize = sizeof(TPersonRecord);

// Leaves the file position behind the header, where record 0 begins.
bool hasHeader(HANDLE file) {
  char header[headerSize];
  DWORD read = 0;
  return SetFilePointer(file, 0, nullptr, FILE_BEGIN) == 0 &&
         ReadFile(file, header, headerSize, &read, nullptr) && read == headerSize &&
         std::memcmp(header, listHeader, headerSize) == 0;
}

bool writeHeader(HANDLE file) {
  DWORD written = 0;
  return WriteFile(file, listHeader, headerSize, &written, nullptr) && written == headerSize;
}

bool isSame(const char* one, const char* other) { return platform::equalIgnoringCase(one, other); }

bool containsAnyOf(const CString& text, const char* characters) {
  return text.FindOneOf(characters) >= 0;
}

}  // namespace

// Also 0 for a list that is open in a CPersonList, since Open shares the file with nobody.
int CPersonList::IsValidPersonList(CString path) {
  const HANDLE file = CreateFile(path, GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                 FILE_ATTRIBUTE_NORMAL, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return 0;
  const int isValid = hasHeader(file);
  CloseHandle(file);
  return isValid;
}

int CPersonList::CreateNew(CString path, int overwrite) {
  const HANDLE file =
      CreateFile(path, GENERIC_WRITE, 0, nullptr, overwrite ? CREATE_ALWAYS : CREATE_NEW,
                 FILE_ATTRIBUTE_ARCHIVE, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return 0;
  const int isDone = writeHeader(file);
  CloseHandle(file);
  return isDone;
}

// Overwrites just the first bytes and keeps the length, so the records stay at their places and
// compaction can pick out those whose tags are intact.
int CPersonList::RepairPersonList(CString path) {
  const HANDLE file =
      CreateFile(path, GENERIC_WRITE, 0, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return 0;
  const int isList = writeHeader(file);
  CloseHandle(file);
  return isList && CompactPersonList(path);
}

// Goes by the file's length, so that healthy records behind a damaged one are kept.
int CPersonList::CompactPersonList(CString path) {
  CTempFileCreator files;
  const CString compacted = files.CreateTempFile("QPL");
  // Without an engine the copying sends no notifications.
  CPersonList source(nullptr), target(nullptr);
  if (compacted.IsEmpty() || !CreateNew(compacted, TRUE) || !target.Open(compacted) ||
      !source.Open(path)) {
    // The file is shared with nobody while it is open, so it has to be closed before the
    // destructor of the temporary files can delete it.
    target.Close();
    return 0;
  }
  int isDone = 1;
  // A deleted or damaged record is skipped and the next ones move up: if record 1 of four is
  // deleted, 0, 2 and 3 become 0, 1 and 2. A failed write ends the loop and leaves the old file in
  // place.
  for (unsigned int id = 0; isDone && source.IsRecord(id); ++id) {
    CPerson person;
    unsigned int newID = 0;
    if (source.GetPerson(id, person))
      isDone = target.AddPerson(person.GetDisplayName(), person.GetAddress(), newID);
  }
  // Both files must be closed before one can replace the other.
  source.Close();
  target.Close();
  return isDone && replaceFileWith(path, compacted);
}

int CPersonList::Open(CString path) {
  const HANDLE file = CreateFile(path, GENERIC_READ | GENERIC_WRITE, 0, nullptr, OPEN_EXISTING,
                                 FILE_FLAG_RANDOM_ACCESS, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return 0;
  if (!hasHeader(file)) {
    CloseHandle(file);
    return 0;
  }
  // Only now, when the new file has proved to be a list, is the previous one given up.
  Close();
  const CSingleLock lock(&m_lock, TRUE);
  m_hFile = file;
  m_bOpen = 1;
  LoadPersonList();
  return 1;
}

// Stops at the first record that can't be read. Deleted ones are counted but not kept, so that the
// ID still matches the place in the file.
void CPersonList::LoadPersonList() {
  CPerson person;
  int deleted = 0;
  SeekToPersonID(0);
  unsigned int id = 0;
  for (; CPerson::ReadPersonFromFile(m_hFile, person, deleted); ++id) {
    if (deleted) continue;
    person.SetPersonID(id);
    m_persons[id] = person;
    m_uMaxPersonID = id;
  }
  // After three readable records the file must be 14 + 137 * 3 = 425 bytes long; any other length
  // means a damaged record or a piece of one.
  m_bDamaged = GetFileSize(m_hFile, nullptr) != headerSize + recordSize * id;
}

void CPersonList::Close() {
  const CSingleLock lock(&m_lock, TRUE);
  if (!m_bOpen) return;
  CloseHandle(m_hFile);
  m_persons.clear();
  m_uMaxPersonID = 0;
  m_bOpen = m_bDamaged = 0;
}

// Calculates in 64 bits, since a large ID would overflow a DWORD. Seeking behind the end succeeds
// too, so whoever writes has to ask IsRecord first.
bool CPersonList::SeekToPersonID(unsigned int id) {
  LARGE_INTEGER place;
  place.QuadPart = headerSize + LONGLONG{recordSize} * id;
  return SetFilePointerEx(m_hFile, place, nullptr, FILE_BEGIN);
}

// The whole record has to lie in the file: ID 2 needs at least 425 bytes.
bool CPersonList::IsRecord(unsigned int id) const {
  return headerSize + ULONGLONG{recordSize} * (ULONGLONG{id} + 1) <= GetFileSize(m_hFile, nullptr);
}

int CPersonList::AddPerson(CString name, CString address, unsigned int& id) {
  const CSingleLock lock(&m_lock, TRUE);
  if (!m_bOpen) return 0;
  const DWORD length = SetFilePointer(m_hFile, 0, nullptr, FILE_END);
  if (length == INVALID_SET_FILE_POINTER || length < headerSize) return 0;
  // Behind the piece of a record nobody would be found again.
  if ((length - headerSize) % recordSize != 0) return 0;
  // The new record goes to the end, and its ID follows from the old length: (288 - 14) / 137 = 2.
  id = (length - headerSize) / recordSize;
  const CPerson person(id, MakeValidName(name), address);
  if (!CPerson::WritePersonToFile(m_hFile, person)) {
    // Takes back what was written in part, because half a record would keep later persons from
    // being added.
    SetFilePointer(m_hFile, static_cast<LONG>(length), nullptr, FILE_BEGIN);
    SetEndOfFile(m_hFile);
    return 0;
  }
  m_persons[id] = person;
  if (id > m_uMaxPersonID) m_uMaxPersonID = id;
  SendNotification(WM_MAIL_ADD_PERSON, id);
  return 1;
}

int CPersonList::AddPersonIfNew(CString name, CString address, unsigned int& id) {
  CString upperName = name, upperAddress = address;
  upperName.MakeUpper();
  upperAddress.MakeUpper();
  if (upperName.Find("DELIVERY") >= 0 && upperAddress.Find("MAILER-DAEMON") >= 0) return 0;
  // Held over the search and the adding, so that no other thread can add the same address in
  // between. The functions called here enter the lock again, which the same thread may do.
  const CSingleLock lock(&m_lock, TRUE);
  // Success for a known address leaves the ID untouched; it is set only when somebody is added.
  return AddressIsInList(address) || AddPerson(name, address, id);
}

int CPersonList::AddPersonIfUnique(CString name, CString address, unsigned int& id) {
  const CSingleLock lock(&m_lock, TRUE);
  // Searches for the name as AddPerson would store it. Otherwise "Lee, Ann" wouldn't match the
  // stored "Lee Ann" and would be added again.
  return PersonIsInList(MakeValidName(name), address) || AddPerson(name, address, id);
}

int CPersonList::EditPerson(unsigned int id, CString name, CString address) {
  const CSingleLock lock(&m_lock, TRUE);
  const CPerson person(id, name, address);
  if (!m_bOpen || !IsRecord(id) || !SeekToPersonID(id) ||
      !CPerson::WritePersonToFile(m_hFile, person)) {
    return 0;
  }
  // IDs above the highest one loaded or added stay out of the map; for them only the file changes.
  if (id <= m_uMaxPersonID) m_persons[id] = person;
  SendNotification(WM_MAIL_EDIT_PERSON, id);
  return 1;
}

int CPersonList::DeletePerson(unsigned int id) {
  const CSingleLock lock(&m_lock, TRUE);
  if (!m_bOpen || !IsRecord(id) || !SeekToPersonID(id) ||
      !CPerson::MarkCurrentPersonForDeletion(m_hFile)) {
    return 0;
  }
  // The highest ID isn't lowered, so it is an upper limit for a loop and not a count of persons.
  m_persons.erase(id);
  SendNotification(WM_MAIL_DELETE_PERSON, id);
  return 1;
}

int CPersonList::DeletePerson(const char* name, const char* address) {
  const CSingleLock lock(&m_lock, TRUE);
  unsigned int id = 0;
  return FindPerson(name, address, id) && DeletePerson(id);
}

int CPersonList::DeletePersonsWithAddress(const char* address) {
  const CSingleLock lock(&m_lock, TRUE);
  // Cuts the address to the length that the list stores, so that a longer one still matches.
  const CPerson wanted(0, "", address);
  const auto isTheirs = [&](const CPerson& person) {
    return isSame(person.GetAddress(), wanted.GetAddress());
  };
  // Searches from the start after each deletion, because deleting changes the map that Find walks
  // through. A failed deletion ends the loop, but the result still tells of earlier ones.
  unsigned int id = 0;
  int isAnyDeleted = 0;
  while (Find(id, isTheirs) && DeletePerson(id)) isAnyDeleted = 1;
  return isAnyDeleted;
}

// Reads the file and not the map, so it also reaches records behind a damaged one. The person may
// be overwritten even when the result is 0, as for a deleted record.
int CPersonList::GetPerson(unsigned int id, CPerson& person) {
  const CSingleLock lock(&m_lock, TRUE);
  int deleted = 0;
  if (!m_bOpen || !SeekToPersonID(id) || !CPerson::ReadPersonFromFile(m_hFile, person, deleted) ||
      deleted) {
    return 0;
  }
  person.SetPersonID(id);
  return 1;
}

// Goes through the map in the order of the IDs, so the lowest match wins. Without a match the ID
// stays as it was.
template <class Match>
bool CPersonList::Find(unsigned int& id, Match match) {
  const CSingleLock lock(&m_lock, TRUE);
  for (const auto& [known, person] : m_persons) {
    if (!match(person)) continue;
    id = known;
    return true;
  }
  return false;
}

// As it would stand in the list: longer ones are there in part.
int CPersonList::FindPerson(const char* name, const char* address, unsigned int& id) {
  const CPerson wanted(0, name, address);
  return Find(id, [&](const CPerson& person) {
    return isSame(person.GetAddress(), wanted.GetAddress()) &&
           isSame(person.GetDisplayName(), wanted.GetDisplayName());
  });
}

int CPersonList::PersonIsInList(const char* name, const char* address) {
  unsigned int ignored = 0;
  return FindPerson(name, address, ignored);
}

int CPersonList::AddressIsInList(const char* address) {
  const CPerson wanted(0, "", address);
  unsigned int ignored = 0;
  return Find(ignored, [&](const CPerson& person) {
    return isSame(person.GetAddress(), wanted.GetAddress());
  });
}

void CPersonList::SendNotification(UINT message, unsigned int id) {
  if (!m_pEngine) return;
  for (const HWND window : m_notificationWnds.Get())
    m_pEngine->ProduceMessage(window, message, 0, id);
}

int CPersonList::IsValidName(CString name) { return !containsAnyOf(name, ";,<>@"); }

CString CPersonList::MakeValidName(CString name) {
  for (const char character : {';', ',', '<', '>', '@'}) name.Remove(character);
  return name;
}

int CPersonList::AddressContainsNoDisallowedCharacters(CString address) {
  return !containsAnyOf(address, ";,<>");
}

int CPersonList::AddressIsValidInternetAddress(CString address) {
  TAddress ignored;
  return LooksLikeInternetAddress(address) && ParseTypedAddress(address, ignored);
}

int CPersonList::IsValidAddress(CString address) {
  return AddressContainsNoDisallowedCharacters(address) && AddressIsValidInternetAddress(address);
}
