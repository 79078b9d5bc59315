/*
 * Declares a settings page with a list of mail accounts. Show and Take both receive the CMail,
 * const in the one and writable in the other, while the handlers for new, edit and remove share
 * the page's own m_servers.
 */
#pragma once

#include "suite/postprefs/mail_tabs.h"

// The accounts beside the profile's own. Works on a copy of them.
class CMailServersPage : public CMailPage {
 public:
  CMailServersPage() : CMailPage(IDD_SERVERS) {}

 protected:
  BOOL OnInitDialog() override;
  void Show(const CMail& mail) override;
  BOOL Take(CMail& mail) override;

  void OnNewServer();
  void OnEditServer();
  void OnRemoveServer();
  void OnListChanged(NMHDR* notice, LRESULT* result);
  void OnListDoubleClick(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  int GetSelected() const;  // -1: none
  void Select(int row);
  void InsertRow(int row);
  bool IsKnown(const CMailServer& server) const;
  int Ask(UINT textId, const CString& insert, UINT type);

  CMail::Servers m_servers;
  CEListCtrl m_list;
  CImageList m_icons;
};
