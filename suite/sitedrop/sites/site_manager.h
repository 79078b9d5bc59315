// Where the user keeps sites and picks one to connect to.
#pragma once

#include "suite/sitedrop/sites/site_tree.h"
#include "suite/skinframe/skinframe.h"

// IDOK: a site was chosen. All changes are stored, however the dialog ends; it stays open when they
// can't be.
class CSiteManagerDlg : public CEDialog {
 public:
  CSiteManagerDlg(const CString& selectedSite, CWnd* owner);
  const FtpSiteValues& GetSite() const { return m_chosen; }
  bool IsWebSpace() const { return m_bWebSpace; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  void OnNewSite();
  void OnNewFolder();
  void OnDelete();
  void OnAnonymous();
  void OnLeaveName();
  void OnSelectionChanging(NMHDR* notice, LRESULT* result);
  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  void OnEndLabelEdit(NMHDR* notice, LRESULT* result);
  void OnBeginDrag(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnTreeKey(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void ShowFields();
  void EnableFields();
  void StoreFields();
  bool CheckName();  // False: another site has it, and the user knows
  bool Require(int field, const char* text);
  CString TextOf(int id) const;
  [[nodiscard]] bool Save();

  const CString m_strSelected;
  FtpProfileTree m_tree;
  BOOL m_bKeeps =
      TRUE;             // FALSE: the user's list can't be read, and he knows that it stays as it is
  SiteFolder m_stored;  // as the tree shows it
  HTREEITEM m_shown;    // whose values are in the fields
  FtpSiteValues m_chosen;
  BOOL m_bWebSpace = FALSE;
};

// The user's own web space as the profile knows it.
FtpSiteValues getWebSpaceSite();
