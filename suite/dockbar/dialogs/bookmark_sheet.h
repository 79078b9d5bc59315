// Choosing a web address among the bookmarks of the browsers on this computer.
#pragma once

#include "suite/dockbar/dialogs/link_sheet.h"
#include "suite/interfaces/converter.h"

// A page for each browser that has bookmarks. OK leaves the chosen one as link.
class CBookmarkSheet : public CLinkSheet {
 public:
  explicit CBookmarkSheet(CWnd* owner);
  bool HasSources() const { return !m_sources.empty(); }
  void EnableOK(BOOL enable);

 protected:
  void AddPages(CETabCtrl& tabs) override;

 private:
  std::vector<CComPtr<IConverter>> m_sources;
};
