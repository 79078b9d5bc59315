#include "suite/import/bookmarks/own_favorites.h"

#include "suite/basekit/basekit.h"
#include "suite/import/shared/convert_context.h"
#include "suite/import/shared/converter_library.h"
#include "suite/profilestore/profilestore.h"

namespace {

CString profileOf(const void* context) {
  if (const ConvertContext* const given = ConvertContext::From(context)) return given->profile;
  return CProfile(CProfile::GetDefault()).GetSTR(CProfile::EmailAddress);
}

}  // namespace

HRESULT CQ5Bookmark::EnumSources(DWORD flags, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  return offerConverter<CQ5Bookmark>(flags, callback, context, [&](CQ5Bookmark& favorites) {
    CString folder = GetProfileDir(profileOf(context));
    if (!PathExists(folder)) return false;
    QvaPathAppend(folder, "Favorites");
    return (PathExists(folder) || CreateDirectoryPath(folder)) && favorites.Open(folder) == S_OK;
  });
}

HRESULT CQ5Bookmark::PutItem(ConverterEntry* entry) {
  Bookmark bookmark;
  const HRESULT result = m_fields.Unpack(entry, bookmark);
  if (result == S_OK) m_bookmarks.push_back(bookmark);
  return result;
}

HRESULT CQ5Bookmark::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterDestination, productSuite, kindBookmarks, "Quorvanta"}, "5.0");
}

HRESULT CQ5Bookmark::Close() {
  const bool isAllWritten = writeFavoritesFolder(m_strPath, std::exchange(m_bookmarks, {}));
  return isAllWritten ? S_OK : S_FALSE;
}

CONVERTER_LIBRARY(CQ5Bookmark, "{E393A23A-23CF-4E12-A96C-D72C0A7409B9}")
