#include "suite/dockbar/dialogs/link_sheets.h"

#include "suite/basekit/tips.h"
#include "suite/dockbar/dialogs/link_page.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr char rootName[] = "Toolbar root";

class CNewLinkSheet : public CLinkSheet {
 public:
  explicit CNewLinkSheet(CWnd& owner) : CLinkSheet("New Toolbar Button", &owner) {}

 protected:
  void AddPages(CETabCtrl& tabs) override {
    tabs.AddPage(new CLinkPage(CABarLink::kindFile), CString(MAKEINTRESOURCE(IDS_KIND_FILE)));
    tabs.AddPage(new CLinkPage(CABarLink::kindUrl), CString(MAKEINTRESOURCE(IDS_KIND_URL)));
  }
};

class CNewFolderSheet : public CLinkSheet {
 public:
  explicit CNewFolderSheet(CWnd& owner) : CLinkSheet("New Folder Button", &owner) {}

 protected:
  void AddPages(CETabCtrl& tabs) override {
    basekit::showTips(*this, "AddNewToolbarFolder");
    tabs.AddPage(new CLinkPage(CABarLink::kindFolder), CString(MAKEINTRESOURCE(IDS_KIND_FOLDER)));
  }
};

class CEditLinkSheet : public CLinkSheet {
 public:
  CEditLinkSheet(CWnd& owner, const CABarLink& link)
      : CLinkSheet("Properties of " + link.GetName(), &owner), m_edited(link) {
    m_bCanChooseFolder = FALSE;
  }

 protected:
  void AddPages(CETabCtrl& tabs) override {
    tabs.AddPage(new CLinkPage(m_edited.GetKindCode(), &m_edited),
                 CString(MAKEINTRESOURCE(m_edited.GetKindTextId())));
  }

 private:
  const CABarLink& m_edited;
};

}  // namespace

std::unique_ptr<CABarLink> makeNewLink(CWnd& owner, CABarLinkFolder& root,
                                       CABarLinkFolder*& target) {
  CNewLinkSheet sheet(owner);
  sheet.m_folderNames.Add(rootName);
  for (int i = 0; i < root.CountFolders(); ++i) sheet.m_folderNames.Add(root.GetLink(i)->GetName());
  sheet.m_nFolder = root.Find(*target) + 1;
  if (sheet.DoModal() != IDOK) return nullptr;
  target = sheet.m_nFolder > 0 ? static_cast<CABarLinkFolder*>(root.GetLink(sheet.m_nFolder - 1))
                               : &root;
  return std::move(sheet.m_link);
}

std::unique_ptr<CABarLink> makeNewFolder(CWnd& owner) {
  CNewFolderSheet sheet(owner);
  return sheet.DoModal() == IDOK ? std::move(sheet.m_link) : nullptr;
}

std::unique_ptr<CABarLink> editLink(CWnd& owner, const CABarLink& link,
                                    const CABarLinkFolder& folder) {
  CEditLinkSheet sheet(owner, link);
  sheet.m_folderNames.Add(folder.GetName().IsEmpty() ? CString(rootName) : folder.GetName());
  return sheet.DoModal() == IDOK ? std::move(sheet.m_link) : nullptr;
}
