#include "suite/dialprefs/properties/location_properties_dialog.h"

#include "suite/dialprefs/properties/location_properties_page.h"

CLocationPropertiesDlg::CLocationPropertiesDlg(const CLocation& location, CWnd* parent)
    : CLocationDialog(IDD_LOCATION_PROPERTIES, parent) {
  m_location = location;
}

BOOL CLocationPropertiesDlg::OnInitDialog() {
  const CWaitCursor wait;
  CLocationDialog::OnInitDialog();
  CString format, title;
  GetWindowText(format);
  title.Format(format, m_location.m_entry.m_strName.GetString());
  SetTitle(title);
  m_tabs.Init(this, IDC_FRAME, CETabCtrl::withoutTabs);
  m_pPage = new CLocationPropertiesPage;
  m_pPage->SetLocation(&m_location, CLocationPage::inProperties);
  m_tabs.AddPage(m_pPage, "");
  m_tabs.ActivatePage(0);
  EnableToolTips();
  return TRUE;
}

void CLocationPropertiesDlg::OnOK() {
  if (m_pPage->OnPageOK()) EndDialog(IDOK);
}
