#include "suite/import/contacts/netscape_contacts.h"

#include "platform/windows/windows.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/shared/converter_library.h"

namespace {

constexpr char productKey[] = "SOFTWARE\\Netscape\\Netscape Navigator";
constexpr char mailCheckKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\biff";
constexpr char caption[] = "Quorvanta Converter 5.0";

constexpr std::pair<std::string_view, AddressField> attributes[] = {
    {"cn:", addressDisplayName},
    {"sn:", addressLastName},
    {"givenname:", addressFirstName},
    {"xmozillanickname:", addressNickname},
    {"mail:", addressEMail},
    {"postOfficeBox:", addressPostal},
    {"streetaddress:", addressStreet},
    {"countryname:", addressCountry},
    {"cellphone:", addressMobilePhone},
    {"telephonenumber:", addressWorkPhone},
    {"homephone:", addressHomePhone},
    {"facsimiletelephonenumber:", addressFax},
    {"locality:", addressCity},
    {"st:", addressState},
    {"title:", addressJobTitle},
    {"postalcode:", addressPostalCode},
    {"description:", addressNotes},
    {"pagerphone:", addressPager}};

constexpr const char* resultTexts[] = {
    "The API call succeeded.",
    "This is a generic NAB API failure.",
    "Invalid Connection ID for request",
    "This will be returned when a call is made to the API without NAB_Open() being called first.",
    "The requested information was not found.",
    "User does not have write permission to perform the operation",
    "Disk full condition encountered attempting to perform the operation",
    "The name specified for the operation is invalid",
    "The address book specified is invalid",
    "The disk file for the operation was not found",
    "The user entry already exists in the address book being updated",
    "The maximum number of API connections has been exceeded",
    "Memory condition, such as malloc() failures",
    "Error on file creation",
    "Invalid entry for operation",
    "More than one person found with current search criteria",
    "Invalid search criteria"};

const char* textOf(int result) {
  const auto index = static_cast<std::size_t>(result);
  return index < std::size(resultTexts) ? resultTexts[index] : "Unknown NAB Return Code";
}

// A value ends with its line or at a comma.
Contact readContact(std::string_view lines) {
  Contact contact;
  while (!lines.empty()) {
    const std::string_view line = lines.substr(0, lines.find_first_of("\r\n"));
    for (const auto& [attribute, field] : attributes) {
      if (!line.starts_with(attribute) || !contact[field].IsEmpty()) continue;
      const std::string_view value = line.substr(std::min(line.size(), attribute.size() + 1));
      contact[field] = CString(value.substr(0, value.find(',')));
    }
    lines.remove_prefix(std::min(lines.size(), line.size() + 1));
  }
  return contact;
}

bool hasSeveralUsers(HKEY root, const CString& key) {
  CRegistry users;
  CString name, kind;
  return basekit::openKey(users, root, key, CRegistry::permissionRead) &&
         users.EnumerateKeys(1, name, kind);
}

void tell(const CString& text, UINT icon) {
  ::MessageBox(GetActiveWindow(), text, caption, MB_OK | icon);
}

}  // namespace

CNSAddressBook::~CNSAddressBook() {
  if (m_pBook) FreeMemory(m_pBook);
  decltype(&NAB_Close) close = nullptr;
  if (m_library && m_library->find("NAB_Close", close)) close(m_dwConnection);
}

HRESULT CNSAddressBook::EnumSources(DWORD flags, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  CString version;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, productKey, "CurrentVersion", version) ||
      (version.Left(3) != "4.7" && version.Left(3) != "4.5"))
    return S_FALSE;
  return offerConverter<CNSAddressBook>(flags, callback, context, [&](CNSAddressBook& book) {
    CString first, second;  // a book of one person counts as empty
    const BOOL isFound = book.OpenLibrary() && book.OpenDefaultBook() &&
                         book.SetVersion(version) == S_OK && book.ReadPerson(first) &&
                         book.ReadPerson(second);
    book.Reset();
    return isFound;
  });
}

HRESULT CNSAddressBook::SetVersion(const char* version) {
  if (!version) return E_INVALIDARG;
  m_strVersion = version;
  return S_OK;
}

HRESULT CNSAddressBook::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterSource, productNetscape, kindAddresses, "Netscape"},
                  m_strVersion);
}

bool CNSAddressBook::OpenLibrary() {
  m_library.emplace("NABAPI32.DLL");
  if (!*m_library) return false;
  if (hasSeveralUsers(HKEY_LOCAL_MACHINE, CString(productKey) + "\\Users") ||
      hasSeveralUsers(HKEY_CURRENT_USER, CString(mailCheckKey) + "\\users"))
    tell(
        "If there is more than one Netscape profile on your machine\n"
        "Converter would like to know which profile you want to use \n"
        "for conversion of addresses. When the prompt appears,select\n"
        "your profile and then click \"Start Communicator.\"",
        MB_ICONINFORMATION);
  decltype(&NAB_Open) open = nullptr;
  if (!m_library->find("NAB_Open", open)) {
    tell("Unable to locate NAB function.", MB_ICONERROR);
    return false;
  }
  CString user;
  return basekit::readValue(HKEY_CURRENT_USER, mailCheckKey, "CurrentUser", user) &&
         open(&m_dwConnection, user) == 0;
}

bool CNSAddressBook::OpenDefaultBook() {
  decltype(&NAB_GetDefaultAddressBook) find = nullptr;
  return m_library->find("NAB_GetDefaultAddressBook", find) &&
         find(m_dwConnection, &m_pBook) == 0 && m_pBook && Open(m_pBook->fileName) == S_OK;
}

bool CNSAddressBook::ReadPerson(CString& person) {
  decltype(&NAB_GetNextAddressBookEntry) read = nullptr;
  const char* const function =
      m_bFirst ? "NAB_GetFirstAddressBookEntry" : "NAB_GetNextAddressBookEntry";
  char* text = nullptr;
  if (!m_library->find(function, read)) return false;
  m_bFirst = FALSE;
  if (read(m_dwConnection, m_pBook, &text) != 0 || !text) return false;
  person = text;
  FreeMemory(text);
  return !person.IsEmpty();
}

void CNSAddressBook::FreeMemory(void* memory) {
  decltype(&NAB_FreeMemory) release = nullptr;
  if (!m_library->find("NAB_FreeMemory", release))
    return tell("Unable to locate NAB Function - FreeMemory.", MB_ICONERROR);
  const int result = release(memory);
  if (result == 0) return;
  CString text;
  text.Format("FAILURE: Return code %d from NAB_FreeMemory\nError=[%s]", result, textOf(result));
  tell(text, MB_ICONERROR);
}

HRESULT CNSAddressBook::Next(ConverterEntry** entry) {
  if (!m_library) return E_FAIL;
  CString person;
  return ReadPerson(person) ? m_fields.Pack(readContact(person.view()), entry) : S_FALSE;
}

HRESULT CNSAddressBook::Reset() {
  m_bFirst = TRUE;
  return S_OK;
}

CONVERTER_LIBRARY(CNSAddressBook, "{FEA4827C-D615-46CA-9F13-6BA768A3E8CD}")
