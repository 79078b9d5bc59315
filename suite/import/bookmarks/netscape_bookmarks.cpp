#include "suite/import/bookmarks/netscape_bookmarks.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/shared/converter_library.h"

namespace {

constexpr char productKey[] = "SOFTWARE\\Netscape\\Netscape Navigator";
constexpr char usersKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Users";
constexpr char mainKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Main";
constexpr char mailCheckKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\biff";
constexpr char fileName[] = "bookmark.htm";

constexpr HRESULT notOpenForWriting = 1013;
constexpr HRESULT noMoreEntries = 259;

// Where the users' folders lie changed with the versions.
enum class Generation { unsupported, usersByKey, usersByInstallation };

Generation generationOf(const CString& version) {
  const CString begin = version.Left(3);
  if (begin == "4.0") return Generation::usersByKey;
  if (begin == "4.5" || begin == "4.7") return Generation::usersByInstallation;
  return Generation::unsupported;
}

CString pathOf(CString folder, std::initializer_list<LPCSTR> parts) {
  for (const LPCSTR part : parts) QvaPathAppend(folder, part);
  return folder;
}

// Empty: the browser has no user, or no such file.
CString findBookmarkFile(Generation generation) {
  CString user, folder, path;
  if (generation == Generation::usersByKey) {
    if (basekit::readValue(HKEY_LOCAL_MACHINE, usersKey, "CurrentUser", user) &&
        basekit::readValue(HKEY_LOCAL_MACHINE, CString(usersKey) + "\\" + user, "DirRoot", folder))
      path = pathOf(folder, {fileName});
  } else if (basekit::readValue(HKEY_CURRENT_USER, mailCheckKey, "CurrentUser", user) &&
             basekit::readValue(HKEY_CURRENT_USER, mainKey, "Install Directory", folder)) {
    if (const int product = folder.Find("Communicator"); product >= 0)
      folder = folder.Left(product);
    path = pathOf(folder, {"users", user, fileName});
  }
  return FileExists(path) ? path : CString();
}

}  // namespace

HRESULT CNSBookmark::EnumSources(DWORD flags, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  CString version;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, productKey, "CurrentVersion", version) ||
      generationOf(version) == Generation::unsupported)
    return S_FALSE;
  const CString path = findBookmarkFile(generationOf(version));
  return path.IsEmpty()
             ? S_FALSE
             : offerConverter<CNSBookmark>(flags, callback, context, [&](CNSBookmark& bookmarks) {
                 return bookmarks.SetVersion(version) == S_OK && bookmarks.Open(path) == S_OK &&
                        !bookmarks.m_pFile->GetBookmarks().empty();
               });
}

HRESULT CNSBookmark::Open(const char* path) {
  if (const HRESULT result = CConverterBase::Open(path); result != S_OK) return result;
  if (generationOf(m_strVersion) == Generation::unsupported) return S_OK;
  m_pFile = std::make_unique<CBookmarkFile>();
  m_nNext = 0;
  m_bFailed = !m_pFile->Read(path);
  return m_bFailed ? S_FALSE : S_OK;
}

HRESULT CNSBookmark::SetVersion(const char* version) {
  if (!version) return E_INVALIDARG;
  m_strVersion = version;
  if (generationOf(m_strVersion) != Generation::unsupported) return S_OK;
  m_strVersion += " (Unsupported)";
  return E_INVALIDARG;
}

HRESULT CNSBookmark::PutItem(ConverterEntry*) {
  return m_pFile && m_fields.Open() ? notOpenForWriting : CEntryFields::noStore;
}

HRESULT CNSBookmark::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterSource, productNetscape, kindBookmarks, "Netscape"},
                  m_strVersion);
}

HRESULT CNSBookmark::Next(ConverterEntry** entry) {
  if (!m_pFile || m_bFailed) return S_FALSE;
  const Bookmarks& bookmarks = m_pFile->GetBookmarks();
  return m_nNext < bookmarks.size() ? m_fields.Pack(bookmarks[m_nNext++], entry) : noMoreEntries;
}

HRESULT CNSBookmark::Reset() {
  m_nNext = 0;
  return S_OK;
}

CONVERTER_LIBRARY(CNSBookmark, "{4EF95361-97C1-11D1-91E0-00A024D1D4D6}")
