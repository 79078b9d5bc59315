#include "suite/dialprefs/location_page.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/dialogs/page_fonts.h"

CLocationPage::CLocationPage(UINT templateId) : CETabPage(templateId) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = static_cast<int>(templateId);
}

void CLocationPage::SetLocation(CLocation* location, int mode) {
  m_pLocation = location;
  m_nMode = mode;
}

BOOL CLocationPage::OnInitDialog() {
  CETabPage::OnInitDialog();
  if (CWnd* const title = GetDlgItem(IDC_TITLE)) title->SetFont(&PageFonts::Of(*this).title);
  EnableToolTips();
  return TRUE;
}

CFont& CLocationPage::GetBoldFont() { return PageFonts::Of(*this).bold; }

// Pages lie inside pages; the outermost window is the dialog.
CLocationDialog* CLocationPage::GetLocationDialog() {
  for (HWND window = ::GetParent(m_hWnd); window; window = ::GetParent(window))
    if (auto* const dialog = dynamic_cast<CLocationDialog*>(CWnd::FromHandlePermanent(window)))
      return dialog;
  return nullptr;
}

void CLocationPage::PlayMedia() {
  if (CLocationDialog* const dialog = GetLocationDialog())
    dialog->PlayMedia(m_strMediaPlace, m_bPlayed);
  m_bPlayed = TRUE;
}

void CLocationPage::PlayMedia(const char* place) {
  if (m_strMediaPlace != place) m_bPlayed = FALSE;
  m_strMediaPlace = place;
  PlayMedia();
}

CString CLocationPage::GetText(int id) const {
  CString text;
  GetDlgItemText(id, text);
  return text.Trim();
}

void CLocationPage::Enable(std::initializer_list<int> controls, bool enable) {
  for (const int id : controls) GetDlgItem(id)->EnableWindow(enable);
}

void CLocationPage::Show(std::initializer_list<int> controls, bool show) {
  for (const int id : controls) GetDlgItem(id)->ShowWindow(show ? SW_SHOW : SW_HIDE);
}

bool CLocationPage::IsAreaCodeValid(DWORD countryId) {
  const CString areaCode = GetText(IDC_AREA_CODE);
  if (areaCode.IsEmpty())
    return !IsAreaCodeRequired(countryId) || Refuse(IDS_AREA_CODE_NEEDED, IDC_AREA_CODE);
  return !IsTollFree(areaCode) ||
         Refuse(IDS_TOLL_FREE_AREA_CODE, IDC_AREA_CODE, MB_ICONEXCLAMATION);
}

bool CLocationPage::SaveLocation() {
  if (Location().Save() == 0) return true;
  CString text, title;
  AfxFormatString1(text, IDS_LOCATION_NOT_SAVED, Location().m_entry.m_strName);
  if (CWnd* const dialog = GetLocationDialog()) dialog->GetWindowText(title);
  MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
  return false;
}

bool CLocationPage::Refuse(UINT textId, int controlId, UINT icon) {
  CString text, title;
  text.LoadString(textId);
  if (CWnd* const dialog = GetLocationDialog()) dialog->GetWindowText(title);
  MessageBox(text, title, MB_OK | icon);
  GotoDlgCtrl(GetDlgItem(controlId));
  return false;
}
