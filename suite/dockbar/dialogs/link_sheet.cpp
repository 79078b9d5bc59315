#include "suite/dockbar/dialogs/link_sheet.h"

#include "suite/dockbar/resource.h"

BEGIN_MESSAGE_MAP(CLinkSheet, CEDialog)
ON_BN_CLICKED(IDC_SHEET_HELP, &CLinkSheet::OnHelp)
END_MESSAGE_MAP()

CLinkSheet::CLinkSheet(const CString& caption, CWnd* owner)
    : CEDialog(IDD_BUTTON_SHEET, owner), m_strCaption(caption) {
  m_strHelpFile = "DOCKBAR.HLP";
  m_nHelpID = IDD_BUTTON_SHEET;
}

BOOL CLinkSheet::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(m_strCaption);
  m_tabs.Init(this, IDC_PAGE_PLACE, CETabCtrl::tabsOnTop);
  AddPages(m_tabs);
  m_tabs.ShowHeader(SW_SHOW);
  m_tabs.ActivatePage(0);
  return FALSE;
}

void CLinkSheet::OnOK() {
  auto* const page = static_cast<CLinkSheetPage*>(m_tabs.GetPage(m_tabs.GetActivePageID()));
  if (page && page->BuildLink()) CEDialog::OnOK();
}
