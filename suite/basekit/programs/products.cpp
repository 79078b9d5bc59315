#include "suite/basekit/programs/products.h"

#include "platform/kernel/errors.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/files/replacement_file.h"
#include "suite/basekit/text.h"

namespace {

constexpr LPCSTR tags[CProductData::fieldCount] = {
    "ITEM",      "NAME",      "RECURRING", "SETUP", "ONETIME",     "SHIPPING",      "TAX",
    "MULTIPLES", "EXCLUSIVE", "DEFAULT",   "TYPE",  "DESCRIPTION", "REGISTRATIONNO"};

}  // namespace

// --- One product ---

int CProductData::FindTag(const char* tag) {
  for (int i = 0; i < fieldCount; ++i) {
    if (CString(tag).CompareNoCase(tags[i]) == 0) return i;
  }
  return -1;
}

void CProductData::Init(const char* line) {
  RemoveAll();
  SetSize(fieldCount);
  CStringArray items;
  StringToStringArray(line, items, '|');
  bool tagged = false;
  for (int i = 0; i < items.GetSize(); ++i) {
    CStringArray pair;
    if (StringToStringArray(items.GetAt(i), pair, '=') != 2) continue;
    const int field = FindTag(pair.GetAt(0));
    if (field < 0) continue;
    SetAt(field, pair.GetAt(1));
    tagged = true;
  }
  if (!tagged) Append(items);
}

CString CProductData::FieldText(Field field) const {
  return field < GetSize() ? CString(GetAt(field)) : CString();
}

BOOL CProductData::IsExclusive() const {
  return FieldText(fieldExclusive).CompareNoCase("yes") == 0;
}
BOOL CProductData::IsDefault() const { return FieldText(fieldDefault).CompareNoCase("yes") == 0; }
BOOL CProductData::IsMultiples() const {
  return FieldText(fieldMultiples).CompareNoCase("no") != 0;
}

int CProductData::GetQuantity() const {
  return IsMultiples() ? std::atoi(FieldText(fieldMultiples)) : -1;
}

// --- The chosen products ---

CString CProductList::m_GetArchiveName() {
  CString path;
  GetWindowsTempDir(path);
  QvaPathAppend(path, "ohprod.dta");
  return path;
}

LONG CProductList::GetNext(CProductData& product) {
  if (m_dwPosition >= static_cast<DWORD>(GetSize())) return ERROR_NO_MORE_ITEMS;
  product = GetAt(static_cast<int>(m_dwPosition++));
  return ERROR_SUCCESS;
}

void CProductList::Save() {
  basekit::ReplacementFile made(m_GetArchiveName());
  CFile file(made.path(), CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
  CArchive archive(&file, CArchive::store);
  archive << static_cast<DWORD>(GetSize());
  // All products, however far somebody has read.
  m_ResetCounter();
  for (CProductData product; GetNext(product) == ERROR_SUCCESS;) product.Serialize(archive);
  m_ResetCounter();
  archive.Close();
  file.Close();
  if (!made.putInPlace()) CFileException::ThrowOsError(static_cast<LONG>(GetLastError()));
}

BOOL CProductList::Load() {
  const CString path = m_GetArchiveName();
  if (!FileExists(path)) return FALSE;
  CFile file(path, CFile::modeRead | CFile::shareDenyWrite);
  CArchive archive(&file, CArchive::load);
  DWORD count = 0;
  archive >> count;
  for (DWORD i = 0; i < count; ++i) {
    CProductData product;
    product.Serialize(archive);
    Add(product);
  }
  m_ResetCounter();
  return count > 0;
}

BOOL CProductList::Serialize(unsigned int mode) {
  if (mode == 1) return Load();
  Save();
  return TRUE;
}
