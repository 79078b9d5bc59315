// Netscape's address book library over the LDIF file that lies in the user's folder.
#include <cstring>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/contacts/ldif_file.h"
#include "suite/import/contacts/netscape_library.h"

namespace {

enum Result : int {
  succeeded = 0,
  noConnection = 2,
  notFound = 4,
  fileNotFound = 9,
  noMemory = 12
};

constexpr char usersKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Users\\";

struct Connection {
  CString folder;
  std::vector<LdifPerson> persons;
  std::size_t next = 0;
};
std::vector<Connection> connections;  // by their numbers from 1

Connection* connectionOf(DWORD number) {
  return number >= 1 && number <= connections.size() ? &connections[number - 1] : nullptr;
}

CString textOf(const LdifPerson& person) {
  CString text;
  for (const auto& [name, value] : person.GetAll())
    text += (name == "postofficebox" ? CString("postOfficeBox") : name) + ": " + value + "\r\n";
  return text;
}

template <class Memory>
int handOut(const void* content, std::size_t size, Memory** out) {
  *out = static_cast<Memory*>(std::malloc(size));
  if (!*out) return noMemory;
  std::memcpy(*out, content, size);
  return succeeded;
}

}  // namespace

int NAB_Open(DWORD* connection, const char* user) {
  CString folder;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, CString(usersKey) + user, "DirRoot", folder))
    return notFound;
  connections.push_back({folder, {}});
  *connection = static_cast<DWORD>(connections.size());
  return succeeded;
}

int NAB_Close(DWORD number) {
  Connection* const connection = connectionOf(number);
  if (!connection) return noConnection;
  *connection = {};
  return succeeded;
}

int NAB_GetDefaultAddressBook(DWORD number, NabBook** book) {
  const Connection* const connection = connectionOf(number);
  if (!connection) return noConnection;
  CFileFind find;
  if (!find.FindFile(connection->folder + "\\*.ldi*")) return fileNotFound;
  find.FindNextFile();
  NabBook found{};
  lstrcpyn(found.fileName, find.GetFilePath(), sizeof found.fileName);
  return handOut(&found, sizeof found, book);
}

int NAB_GetFirstAddressBookEntry(DWORD number, const NabBook* book, char** person) {
  Connection* const connection = connectionOf(number);
  if (!connection) return noConnection;
  try {
    connection->persons = readLdifFile(book->fileName);
  } catch (CFileException* failure) {
    failure->Delete();
    return fileNotFound;
  }
  connection->next = 0;
  return NAB_GetNextAddressBookEntry(number, book, person);
}

int NAB_GetNextAddressBookEntry(DWORD number, const NabBook*, char** person) {
  Connection* const connection = connectionOf(number);
  if (!connection) return noConnection;
  if (connection->next >= connection->persons.size()) return notFound;
  const CString text = textOf(connection->persons[connection->next++]);
  return handOut(text.GetString(), static_cast<std::size_t>(text.GetLength()) + 1, person);
}

int NAB_FreeMemory(void* memory) {
  std::free(memory);
  return succeeded;
}
