#include "suite/webpane/local_pages.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"

CString localPagePath(const char* name) {
  CString path;
  CPathParser::MakeModulePath(path, name);
  return path;
}

bool isLocalAddress(const CString& address) {
  return address[1] == ':' || address.Left(5).CompareNoCase("file:") == 0;
}

void extractLocalPages() {
  constexpr struct {
    const char* file;
    const char* resource;
  } pages[] = {{blankPage, "IDR_BLANK_HTML"},
               {outriderPage, "IDR_OUTRIDER_HTML"},
               {searchPage, "IDR_SEARCH_HTML"},
               {errorPage, "IDR_NAVIGATEERROR_HTML"},
               {notConnectedPage, "IDR_NOT_CONNECTED_HTML"}};
  for (const auto& page : pages)
    if (const CString path = localPagePath(page.file); !FileExists(path))
      CResourceUtil::Extract(page.resource, RT_HTML, path, platform::thisModule());
}
