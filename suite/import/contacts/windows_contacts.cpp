/*
 * Offers the Windows Address Book to the import as a source and hands out its entries one by one.
 * EnumSources checks the browser's version and has OpenBook load the library, which leads from the
 * personal address book's ID to its container and on to the table. ReadRows fetches the rows in
 * one go; Next turns them into contacts, completes their names and packs them, and Reset goes back
 * to the first. The rows lie in the table's memory, so m_table must be held while they are read.
 */
#include "suite/import/contacts/windows_contacts.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/import/shared/converter_library.h"

namespace {

constexpr char browserKey[] = "Software\\Microsoft\\Internet Explorer";
constexpr char libraryKey[] = "Software\\Microsoft\\WAB\\DLLPath";

// Next drops a property that isn't listed here.
constexpr std::pair<WabProperty, AddressField> properties[] = {
    {WabProperty::givenName, addressFirstName},     {WabProperty::surname, addressLastName},
    {WabProperty::street, addressPostal},           {WabProperty::eMailAddress, addressEMail},
    {WabProperty::businessPhone, addressWorkPhone}, {WabProperty::homePhone, addressHomePhone},
    {WabProperty::company, addressCompany},         {WabProperty::displayName, addressDisplayName},
    {WabProperty::locality, addressCity},           {WabProperty::state, addressState},
    {WabProperty::postalCode, addressPostalCode},   {WabProperty::businessFax, addressFax},
    {WabProperty::country, addressCountry}};

// What the book itself says goes before what is guessed from the display name.
void setIfEmpty(CString& field, const CString& text) {
  if (field.IsEmpty()) field = text;
}

// "Doe, Jane" or "Mary Ann Lee".
void completeNames(Contact& contact) {
  const CString& name = contact[addressDisplayName];
  const int comma = name.ReverseFind(',');
  // A comma decides before a blank. "Mary Ann Lee" has none, so the last blank, at 8, parts it
  // into "Mary Ann" and "Lee". A single word is left alone.
  const int cut = comma >= 0 ? comma : name.ReverseFind(' ');
  if (cut < 0) return;
  const CString before = name.Left(cut), after = name.Mid(cut + 1);
  setIfEmpty(contact[addressFirstName], comma >= 0 ? after : before);
  setIfEmpty(contact[addressLastName], comma >= 0 ? before : after);
}

}  // namespace

HRESULT CIEAddressBook::EnumSources(DWORD, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  CRegistry browser;
  CString version;
  if (basekit::openKey(browser, HKEY_LOCAL_MACHINE, browserKey, CRegistry::permissionRead)) {
    // The point must have something in front of it: "5.50" passes and is cut to "5", while "5" and
    // ".5" are refused. Without the browser's key the check is skipped and the version stays
    // empty.
    if (!browser.GetValue("Version", version) || version.Find('.') < 1) return S_FALSE;
    version = version.SpanExcluding(".");
    if (version != "5" && version != "4") return S_FALSE;
  }
  // Kept outside the lambda, which can only answer yes or no; this way the caller learns why
  // opening failed.
  HRESULT opened = S_OK;
  const HRESULT offered =
      offerConverter<CIEAddressBook>(converterSource, callback, context, [&](CIEAddressBook& book) {
        opened = book.OpenBook(version);
        return SUCCEEDED(opened) && book.m_dwRows > 0;  // the library is always there
      });
  return SUCCEEDED(opened) ? offered : opened;
}

HRESULT CIEAddressBook::OpenBook(const CString& browserVersion) {
  const CString path =
      basekit::readText(HKEY_LOCAL_MACHINE, libraryKey, "", CRegistry::permissionRead);
  // Without a registered path the library is loaded by its plain name and the book is reported as
  // version 3.
  m_strVersion = path.IsEmpty() ? CString("3") : browserVersion;
  m_library.emplace(path.IsEmpty() ? "WAB32.dll" : path.GetString());
  decltype(&WABOpen) open = nullptr;
  if (!m_library->find("WABOpen", open)) return E_FAIL;
  if (const HRESULT result = open(&m_book, &m_object, nullptr, 0); FAILED(result)) return result;
  DWORD size = 0;
  void* entryId = nullptr;
  if (const HRESULT result = m_book->GetPAB(&size, &entryId); FAILED(result)) return result;
  CComPtr<IWabContainer> container;
  const HRESULT result = m_book->OpenEntry(size, entryId, &container);
  // Freed before the result is looked at, so a failure doesn't leak it.
  m_object->FreeBuffer(entryId);
  if (SUCCEEDED(result)) ReadRows(*container);
  return result;
}

// Without a table the book is empty.
void CIEAddressBook::ReadRows(IWabContainer& container) {
  // Stops at the first call that fails. The count may be set by then, so it is put back to 0,
  // which keeps Next away from m_pRows.
  if (FAILED(container.GetContentsTable(&m_table)) || FAILED(m_table->GetRowCount(&m_dwRows)) ||
      FAILED(m_table->QueryRows(m_dwRows, &m_pRows)))
    m_dwRows = 0;
}

HRESULT CIEAddressBook::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterSource, productMicrosoft, kindAddresses, "Outlook Express"},
                  m_strVersion);
}

// S_FALSE marks the end. The entry goes over to the caller, who deletes it.
HRESULT CIEAddressBook::Next(ConverterEntry** entry) {
  if (m_dwNext >= m_dwRows) return S_FALSE;
  const WabRow& row = m_pRows[m_dwNext++];
  Contact contact;
  for (const WabValue& value : std::span(row.values, row.count))
    for (const auto& [property, field] : properties)
      if (property == value.property) contact[field] = value.text;
  // Has to wait until the whole row is read, since the names may come in any order.
  completeNames(contact);
  return m_fields.Pack(contact, entry);
}

HRESULT CIEAddressBook::Reset() {
  m_dwNext = 0;
  return S_OK;
}

CONVERTER_LIBRARY(CIEAddressBook, "{77269102-9702-11D1-91E0-00A024D1D4D6}")
