#include "suite/import/bookmarks/explorer_favorites.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/shared/converter_library.h"
#include "suite/pathkit/shell_helper.h"

namespace {

constexpr char browserKey[] = "Software\\Microsoft\\Internet Explorer";

CString majorVersion() {
  return basekit::readText(HKEY_LOCAL_MACHINE, browserKey, "Version").SpanExcluding(".");
}

}  // namespace

HRESULT CIEBookmark::EnumSources(DWORD, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  CString version;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, browserKey, "Version", version)) return S_FALSE;
  if (version.Find('.') > 0 && majorVersion() != "5" && majorVersion() != "4") return S_FALSE;
  // Not the one that the system has at the moment: the suite's browser puts its own there.
  const CString folder = CShellHelper::GetSystemFavoritesFolder();
  if (readFavoritesFolder(folder).empty()) return S_FALSE;
  offerConverter<CIEBookmark>(converterSource, callback, context, [&](CIEBookmark& bookmarks) {
    return bookmarks.Open(folder) == S_OK;
  });
  return S_OK;
}

HRESULT CIEBookmark::Open(const char* path) {
  Reset();
  return CConverterBase::Open(path);
}

HRESULT CIEBookmark::GetInfo(ConverterInfo* info) {
  if (!info || info->cbSize != sizeof *info) return E_INVALIDARG;
  *info = {};
  info->cbSize = sizeof *info;
  return Describe(info,
                  {converterSource, productMicrosoft, kindBookmarks, "Microsoft Internet Explorer"},
                  majorVersion());
}

HRESULT CIEBookmark::Next(ConverterEntry** entry) {
  if (!std::exchange(m_bLoaded, TRUE)) m_bookmarks = readFavoritesFolder(m_strPath);
  return m_nNext < m_bookmarks.size() ? m_fields.Pack(m_bookmarks[m_nNext++], entry) : S_FALSE;
}

HRESULT CIEBookmark::Reset() {
  m_bLoaded = FALSE;
  m_bookmarks.clear();
  m_nNext = 0;
  return S_OK;
}

CONVERTER_LIBRARY(CIEBookmark, "{4EF95362-97C1-11D1-91E0-00A024D1D4D6}")
