#include "suite/dockbar/dialogs/bookmark_sheet.h"

#include "suite/basekit/registry/subkeys.h"
#include "suite/dockbar/dialogs/bookmark_page.h"

namespace {

using Sources = std::vector<CComPtr<IConverter>>;

int takeSource(IConverter* converter, void* context) {
  CComPtr<IConverter> source;
  source.Attach(converter);
  static_cast<Sources*>(context)->push_back(source);
  return 1;
}

Sources findSources() {
  Sources sources;
  const CString classesKey = CString(basekit::versionKey) + "\\Convert\\Bookmarks";
  for (const CString& classId : basekit::subkeysOf(HKEY_LOCAL_MACHINE, classesKey)) {
    CLSID clsid;
    CComPtr<IConverter> converter;
    if (SUCCEEDED(CLSIDFromString(CComBSTR(classId), &clsid)) &&
        SUCCEEDED(CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &converter)))
      converter->EnumSources(converterSource, takeSource, &sources);
  }
  return sources;
}

CString titleOf(const ConverterInfo& info) {
  CString title;
  title.Format("%.*s %.*s", static_cast<int>(sizeof info.name), info.name,
               static_cast<int>(sizeof info.version), info.version);
  return title;
}

}  // namespace

CBookmarkSheet::CBookmarkSheet(CWnd* owner)
    : CLinkSheet("New Internet Button", owner), m_sources(findSources()) {}

void CBookmarkSheet::AddPages(CETabCtrl& tabs) {
  for (const auto& source : m_sources) {
    ConverterInfo info{};
    info.cbSize = sizeof info;
    source->GetInfo(&info);
    tabs.AddPage(new CBookmarkPage(source, info.flags, titleOf(info)), titleOf(info));
  }
}

void CBookmarkSheet::EnableOK(BOOL enable) { GetDlgItem(IDOK)->EnableWindow(enable); }
