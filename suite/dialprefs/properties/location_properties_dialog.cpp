#include "suite/dialprefs/properties/location_properties_dialog.h"

#include "suite/dialprefs/properties/location_properties_page.h"

CLocationPropertiesDlg::CLocationPropertiesDlg(const CLocation& location, CWnd* parent)
    : CLocationDialog(IDD_LOCATION_PROPERTIES, parent) {
  m_location = location;
}

BOOL CLocationPropertiesDlg::OnInitDialog() {
  const CWaitCursor wait;
  CLocationDialog::OnInitDialog();
  m_pPage = new CLocationPropertiesPage;
  ShowOnlyPage(m_pPage);
  EnableToolTips();
  return TRUE;
}

void CLocationPropertiesDlg::OnOK() {
  if (m_pPage->OnPageOK()) EndDialog(IDOK);
}
