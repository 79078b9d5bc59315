// Netscape's address book library over the LDIF file that lies in the user's folder, as every
// address book can export it. Who has several addresses is several entries.
#include <cstring>
#include <map>
#include <memory>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/import/contacts/netscape_library.h"
#include "suite/import/shared/foreign_text.h"

namespace {

enum Result : int {
  succeeded = 0,
  noConnection = 2,
  notFound = 4,
  fileNotFound = 9,
  noMemory = 12
};

constexpr char usersKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Users\\";

using Persons = std::vector<CString>;

struct Connection {
  CString folder;
  Persons persons;
  std::size_t next = 0;
};
std::vector<Connection> connections;  // by their numbers from 1

Connection* connectionOf(DWORD number) {
  return number >= 1 && number <= connections.size() ? &connections[number - 1] : nullptr;
}

// Netscape's own names; the others are those of today's programs.
CString attributeName(CString name) {
  static const std::map<CString, LPCSTR> names = {{"postofficebox", "postOfficeBox"},
                                                  {"l", "locality"},
                                                  {"street", "streetaddress"},
                                                  {"mozillahomestreet", "streetaddress"},
                                                  {"c", "countryname"},
                                                  {"mobile", "cellphone"},
                                                  {"pager", "pagerphone"},
                                                  {"mozillanickname", "xmozillanickname"}};
  const auto found = names.find(name.MakeLower());
  return found == names.end() ? name : CString(found->second);
}

// "name: text" or "name:: text in Base64".
std::pair<CString, CString> readLine(const CString& line) {
  const int colon = line.Find(':');
  if (colon < 0) return {};
  CString value = line.Mid(colon + 1);
  if (value[0] == ':') {
    const CString encoded = value.Mid(1).Trim();
    DecodeBase64(encoded, value);
  }
  value = CString(AnsiText(std::string(value.Trim().view())));
  value.Replace('\r', ' ');
  value.Replace('\n', ' ');
  return {attributeName(line.Left(colon).Trim()), value};
}

class PersonReader {
 public:
  explicit PersonReader(Persons& persons) : m_persons(persons) {}
  ~PersonReader() { EndPerson(); }

  void Add(const CString& line) {
    if (line.IsEmpty()) return EndPerson();
    const auto [name, value] = readLine(line);
    if (name == "mail")
      m_addresses.push_back(value);
    else if (!name.IsEmpty())
      m_strOthers += name + ": " + value + "\r\n";
  }

 private:
  void EndPerson() {
    for (const CString& address : m_addresses)
      m_persons.push_back(m_strOthers + "mail: " + address + "\r\n");
    m_addresses.clear();
    m_strOthers.Empty();
  }

  Persons& m_persons;
  CString m_strOthers;
  std::vector<CString> m_addresses;
};

// A line that begins with a blank goes on with the one before it.
Persons readBook(const char* path) {
  Persons persons;
  PersonReader reader(persons);
  CString content = ReadFileContent(path);
  content.Replace("\r\n", "\n");
  content.Replace("\n ", "");
  std::string_view rest = content.view();
  while (!rest.empty()) {
    const std::string_view line = rest.substr(0, rest.find('\n'));
    reader.Add(CString(line));
    rest.remove_prefix(std::min(rest.size(), line.size() + 1));
  }
  return persons;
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
    connection->persons = readBook(book->fileName);
  } catch (const CFileException&) {
    return fileNotFound;
  }
  connection->next = 0;
  return NAB_GetNextAddressBookEntry(number, book, person);
}

int NAB_GetNextAddressBookEntry(DWORD number, const NabBook*, char** person) {
  Connection* const connection = connectionOf(number);
  if (!connection) return noConnection;
  if (connection->next >= connection->persons.size()) return notFound;
  const CString& text = connection->persons[connection->next++];
  return handOut(text.GetString(), static_cast<std::size_t>(text.GetLength()) + 1, person);
}

int NAB_FreeMemory(void* memory) {
  std::free(memory);
  return succeeded;
}
