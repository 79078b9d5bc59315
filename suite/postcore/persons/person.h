// One entry of an address list: a display name and an e-mail address of up to 64 characters each,
// and the number that the list knows it by.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

class EXPORTED CPerson {
 public:
  static constexpr unsigned int noPerson = 0xFFFFFFFF;

  CPerson() = default;
  CPerson(unsigned int id, const char* name, const char* address);

  unsigned int GetPersonID() const { return m_uPersonID; }
  void SetPersonID(unsigned int id) { m_uPersonID = id; }
  const char* GetDisplayName() const { return m_szDisplayName; }
  void SetDisplayName(const char* name);
  const char* GetAddress() const { return m_szAddress; }
  void SetAddress(const char* address);
  static int GetMaxDisplayNameLength() { return maxLength; }
  static int GetMaxAddressLength() { return maxLength; }

  // A record of a list's file, at the place where the file stands.
  static int ReadPersonFromFile(HANDLE file, CPerson& person, int& deleted);
  [[nodiscard]] static int WritePersonToFile(HANDLE file, CPerson person);
  static int MarkCurrentPersonForDeletion(HANDLE file);

 private:
  static constexpr int maxLength = 64;

  unsigned int m_uPersonID = noPerson;
  char m_szDisplayName[maxLength + 1] = "";
  char m_szAddress[maxLength + 1] = "";
};

// As it lies in the file.
struct [[gnu::packed]] TPersonRecord {
  char m_tag[8];
  char m_state;  // a blank, or "X" for a deleted one
  char m_displayName[64];
  char m_address[64];
};
static_assert(sizeof(TPersonRecord) == 137);
