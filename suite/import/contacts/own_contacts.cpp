#include "suite/import/contacts/own_contacts.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/contacts/contact.h"
#include "suite/import/shared/convert_context.h"
#include "suite/import/shared/converter_library.h"
#include "suite/provider/provider.h"

namespace {

constexpr char supportName[] = "Quorvanta Support";

CString supportAddress() {
  const CString address = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey,
                                            "SupportMailbox", CRegistry::permissionRead);
  return address.IsEmpty() ? CString(provider::supportAddress) : address;
}

// The profile's book, which is made when it is missing. Empty: it can't be written. One that
// another program has open may be free in a moment; if not, the conversion tells.
CString findBook(const CString& profile) {
  CString path = GetProfileDir(profile);
  QvaPathAppend(path, "mailbox");
  if (profile.IsEmpty() || (!PathExists(path) && !CreateDirectoryPath(path))) return {};
  QvaPathAppend(path, "addbook.dat");
  CFile file;
  const BOOL isWritable =
      file.Open(path, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeReadWrite);
  return isWritable || GetLastError() == ERROR_SHARING_VIOLATION ? path : CString();
}

bool isEmptyFile(const CString& path) {
  CFileStatus status;
  return CFile::GetStatus(path, status) && status.m_size == 0;
}

CString keyOf(const CString& name, const CString& address) {
  return (name + '\n' + address).MakeLower();
}

}  // namespace

// An empty file would count as damaged.
CQ5AddressBook::~CQ5AddressBook() {
  m_persons.Close();
  if (isEmptyFile(m_strPath)) DeleteFile(m_strPath);
}

HRESULT CQ5AddressBook::EnumSources(DWORD flags, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  return offerConverter<CQ5AddressBook>(flags, callback, context, [&](CQ5AddressBook& book) {
    const ConvertContext* const given = ConvertContext::From(context);
    const CString path = given ? findBook(given->profile) : CString();
    return !path.IsEmpty() && book.Open(path) == S_OK;
  });
}

HRESULT CQ5AddressBook::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterDestination, productSuite, kindAddresses, "Quorvanta"}, "5.0");
}

// A file that isn't a book any more is left for the mail program, which saves what it can of it.
bool CQ5AddressBook::OpenBook() {
  if (m_persons.IsOpen()) return true;
  if (isEmptyFile(m_strPath)) return CreateBook();
  if (!m_persons.Open(m_strPath)) return false;
  if (m_persons.IsDamaged()) {
    m_persons.Close();
    if (!CPersonList::CompactPersonList(m_strPath) || !m_persons.Open(m_strPath)) return false;
  }
  CPerson person;
  for (unsigned int id = 0; id <= m_persons.GetMaxPersonID(); ++id)
    if (m_persons.GetPerson(id, person))
      m_known.insert(keyOf(person.GetDisplayName(), person.GetAddress()));
  return true;
}

bool CQ5AddressBook::CreateBook() {
  return CPersonList::CreateNew(m_strPath, TRUE) && m_persons.Open(m_strPath) &&
         AddPerson(supportName, supportAddress());
}

// The book leaves some characters out of names, and cuts long ones.
bool CQ5AddressBook::AddPerson(const CString& name, const CString& address) {
  const CString kept = CPersonList::MakeValidName(name).Left(CPerson::GetMaxDisplayNameLength());
  unsigned int id = 0;
  return !m_known.insert(keyOf(kept, address)).second || m_persons.AddPerson(kept, address, id);
}

HRESULT CQ5AddressBook::PutItem(ConverterEntry* entry) {
  Contact contact;
  if (const HRESULT result = m_fields.Unpack(entry, contact); result != S_OK) return result;
  const CString& name = contact[addressDisplayName];
  const CString& address = contact[addressEMail];
  const bool fits = address.GetLength() <= CPerson::GetMaxAddressLength();
  if (OpenBook() && (name.IsEmpty() || address.IsEmpty() || !fits || AddPerson(name, address)))
    return S_OK;
  m_bFailed = TRUE;
  return S_FALSE;
}

CONVERTER_LIBRARY(CQ5AddressBook, "{A70B6F0B-3514-471B-8E8C-63F6CD588098}")
