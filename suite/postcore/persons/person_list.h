// An address list: the address book or the blocked senders of a profile. While it is open nobody
// else can open its file. A person keeps its ID until the file is compacted.
#pragma once

#include <map>

#include "suite/postcore/persons/person.h"
#include "suite/postcore/store/notification_wnds.h"

class CMailEngine;
class CWnd;

class EXPORTED CPersonList {
 public:
  // An engine tells the windows of this list about changes; other programs need none.
  explicit CPersonList(CMailEngine* engine) : m_pEngine(engine) {}
  CPersonList(const CPersonList&) = delete;
  CPersonList& operator=(const CPersonList&) = delete;

  static int IsValidPersonList(CString path);
  static int CreateNew(CString path, int overwrite);
  // Writes the file anew without its deleted and damaged records. The file must be closed.
  static int CompactPersonList(CString path);
  // The same for one that isn't even a list any more, from what can still be read of it.
  static int RepairPersonList(CString path);

  // What fails leaves the list as it was.
  int Open(CString path);
  int IsOpen() const { return m_bOpen; }
  // Persons behind a damaged record aren't found, and nobody can be added behind half a record.
  int IsDamaged() const { return m_bDamaged; }
  void Close();

  // Special characters are left out of the name.
  [[nodiscard]] int AddPerson(CString name, CString address, unsigned int& id);
  // For blocked senders: an address is there once, and reports of failed delivery never.
  [[nodiscard]] int AddPersonIfNew(CString name, CString address, unsigned int& id);
  // For the address book: the same address may have several names.
  [[nodiscard]] int AddPersonIfUnique(CString name, CString address, unsigned int& id);
  int EditPerson(unsigned int id, CString name, CString address);
  [[nodiscard]] int DeletePerson(unsigned int id);
  [[nodiscard]] int DeletePerson(const char* name, const char* address);
  int DeletePersonsWithAddress(const char* address);
  int GetPerson(unsigned int id, CPerson& person);
  unsigned int GetMaxPersonID() const { return m_uMaxPersonID; }
  int FindPerson(const char* name, const char* address, unsigned int& id);
  int PersonIsInList(const char* name, const char* address);
  int AddressIsInList(const char* address);

  void AddNotificationWnd(CWnd* window) { m_notificationWnds.Add(window); }
  void RemoveNotificationWnd(CWnd* window) { m_notificationWnds.Remove(window); }

  static int IsValidName(CString name);
  static CString MakeValidName(CString name);
  static int AddressContainsNoDisallowedCharacters(CString address);
  static int AddressIsValidInternetAddress(CString address);
  static int IsValidAddress(CString address);

 private:
  void LoadPersonList();
  bool SeekToPersonID(unsigned int id);
  bool IsRecord(unsigned int id) const;
  void SendNotification(UINT message, unsigned int id);
  template <class Match>
  bool Find(unsigned int& id, Match match);

  CMailEngine* const m_pEngine;
  int m_bOpen = 0;
  int m_bDamaged = 0;
  HANDLE m_hFile{};
  std::map<unsigned int, CPerson> m_persons;
  unsigned int m_uMaxPersonID = 0;
  CCriticalSection m_lock;
  CNotificationWnds m_notificationWnds;
};
