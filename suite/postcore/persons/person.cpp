/*
 * Keeps a person's name and address in fixed buffers and moves them to and from the records of a
 * list's file. The file functions work at the current file position, so the caller has to seek to
 * a record first; a successful read or write leaves the position behind it, and marking returns to
 * its start. The ID isn't part of the record: the caller sets it after reading.
 */
#include "suite/postcore/persons/person.h"

#include <cstring>

#include "platform/kernel/characters.h"

namespace {

constexpr char personTag[] = "Qple;500";
constexpr char deletedState = 'X';

// Clears the whole buffer first, so that no rest of a longer earlier text gets into the file, and
// the byte beyond maxLength stays zero as the end.
template <std::size_t size>
void fill(char (&field)[size], const char* text, std::size_t maxLength) {
  std::memset(field, 0, size);
  platform::cutToSize(text, maxLength).copy(field, maxLength);
}

}  // namespace

CPerson::CPerson(unsigned int id, const char* name, const char* address) : m_uPersonID(id) {
  SetDisplayName(name);
  SetAddress(address);
}

void CPerson::SetDisplayName(const char* name) { fill(m_szDisplayName, name, maxLength); }

void CPerson::SetAddress(const char* address) { fill(m_szAddress, address, maxLength); }

int CPerson::ReadPersonFromFile(HANDLE file, CPerson& person, int& deleted) {
  TPersonRecord record;
  DWORD read = 0;
  if (!ReadFile(file, &record, sizeof record, &read, nullptr) || read != sizeof record ||
      std::memcmp(record.m_tag, personTag, sizeof record.m_tag) != 0) {
    return 0;
  }
  // A text of 64 characters fills its field without a zero at the end, so the length is given
  // here.
  person.SetDisplayName(CString(record.m_displayName, sizeof record.m_displayName));
  person.SetAddress(CString(record.m_address, sizeof record.m_address));
  deleted = record.m_state == deletedState;
  return 1;
}

int CPerson::WritePersonToFile(HANDLE file, CPerson person) {
  TPersonRecord record;
  std::memcpy(record.m_tag, personTag, sizeof record.m_tag);
  record.m_state = ' ';
  std::memcpy(record.m_displayName, person.m_szDisplayName, sizeof record.m_displayName);
  std::memcpy(record.m_address, person.m_szAddress, sizeof record.m_address);
  DWORD written = 0;
  return WriteFile(file, &record, sizeof record, &written, nullptr) && written == sizeof record;
}

int CPerson::MarkCurrentPersonForDeletion(HANDLE file) {
  const DWORD place = SetFilePointer(file, 0, nullptr, FILE_CURRENT);
  DWORD written = 0;
  return place != INVALID_SET_FILE_POINTER &&
         SetFilePointer(file, offsetof(TPersonRecord, m_state), nullptr, FILE_CURRENT) !=
             INVALID_SET_FILE_POINTER &&
         WriteFile(file, &deletedState, 1, &written, nullptr) && written == 1 &&
         SetFilePointer(file, static_cast<LONG>(place), nullptr, FILE_BEGIN) == place;
}
