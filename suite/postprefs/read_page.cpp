#include "suite/postprefs/read_page.h"

#include "suite/postprefs/attachment_filters_dialog.h"

BEGIN_MESSAGE_MAP(CMailReadPage, CMailPage)
ON_BN_CLICKED(IDC_LEAVE_ON_SERVER, &CMailReadPage::UpdateControls)
ON_BN_CLICKED(IDC_REMOVE_READ, &CMailReadPage::OnRemoveRead)
ON_BN_CLICKED(IDC_MARK_READ, &CMailReadPage::UpdateControls)
ON_BN_CLICKED(IDC_REMOVE_FROM_SERVER, &CMailReadPage::OnRemoveFromServer)
ON_BN_CLICKED(IDC_ATTACHMENT_FILTERS, &CMailReadPage::OnAttachmentFilters)
ON_BN_CLICKED(IDC_CHANGE_FONT, &CMailReadPage::OnChangeFont)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CMailReadPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr int mostDays = 999, mostSeconds = 60;

constexpr TickBox<CMail> boxes[] = {
    {IDC_LEAVE_ON_SERVER, &CMail::GetLeaveOnServer, &CMail::SetLeaveOnServer},
    {IDC_REMOVE_FROM_SERVER, &CMail::GetRemoveFromServerWhenDeleted,
     &CMail::SetRemoveFromServerWhenDeleted},
    {IDC_REMOVE_READ, &CMail::GetRemoveReadMail, &CMail::SetRemoveReadMail},
    {IDC_ADD_SENDERS, &CMail::GetAutoAddToAddressBook, &CMail::SetAutoAddToAddressBook},
    {IDC_LIMIT_SIZE, &CMail::GetLimitAttachmentSize, &CMail::SetLimitAttachmentSize},
    {IDC_MARK_READ, &CMail::GetMarkAsRead, &CMail::SetMarkAsRead},
};

}  // namespace

BOOL CMailReadPage::OnInitDialog() {
  CMailPage::OnInitDialog();
  static_cast<CSpinButtonCtrl*>(GetDlgItem(IDC_REMOVE_SPIN))->SetRange(0, mostDays);
  static_cast<CSpinButtonCtrl*>(GetDlgItem(IDC_MARK_SPIN))->SetRange(1, mostSeconds);
  return TRUE;
}

void CMailReadPage::DoDataExchange(CDataExchange* exchange) {
  CMailPage::DoDataExchange(exchange);
  ExchangeNumber(exchange, IDC_REMOVE_DAYS, m_nRemoveDays, mostDays);
  ExchangeNumber(exchange, IDC_MARK_SECONDS, m_nMarkSeconds, mostSeconds);
}

// Nobody can get to a field that is off: if its number is of no use, the former one stays.
void CMailReadPage::ExchangeNumber(CDataExchange* exchange, int field, int& number, int most) {
  if (!exchange->m_bSaveAndValidate || GetDlgItem(field)->IsWindowEnabled()) {
    DDX_Text(exchange, field, number);
    DDV_MinMaxInt(exchange, number, 0, most);
    return;
  }
  BOOL isNumber = FALSE;
  const UINT typed = GetDlgItemInt(field, &isNumber, FALSE);
  if (isNumber && typed <= static_cast<UINT>(most)) number = static_cast<int>(typed);
}

void CMailReadPage::Show(const CMail& mail) {
  ShowValues(mail, boxes);
  m_nRemoveDays = static_cast<int>(mail.GetRemoveReadMailDays());
  m_nMarkSeconds = static_cast<int>(mail.GetMarkAsReadSeconds());
  UpdateData(FALSE);
  m_font.Show(*this, {mail.GetReadPlaintextFontName(), mail.GetReadPlaintextFontSize(),
                      mail.GetReadPlaintextFontStyleFlags()});
  UpdateControls();
}

void CMailReadPage::UpdateControls() {
  Enable({IDC_REMOVE_FROM_SERVER}, IsDlgButtonChecked(IDC_LEAVE_ON_SERVER));
  Enable({IDC_REMOVE_DAYS, IDC_REMOVE_SPIN, IDC_REMOVE_LABEL}, IsDlgButtonChecked(IDC_REMOVE_READ));
  Enable({IDC_MARK_SECONDS, IDC_MARK_SPIN, IDC_MARK_LABEL}, IsDlgButtonChecked(IDC_MARK_READ));
}

// Nobody who only ticks the box wants all read mail to go at once.
void CMailReadPage::OnRemoveRead() {
  constexpr UINT usualDays = 30;
  if (IsDlgButtonChecked(IDC_REMOVE_READ) && !GetDlgItemInt(IDC_REMOVE_DAYS, nullptr, FALSE))
    SetDlgItemInt(IDC_REMOVE_DAYS, usualDays);
  UpdateControls();
}

void CMailReadPage::OnRemoveFromServer() {
  if (!IsDlgButtonChecked(IDC_REMOVE_FROM_SERVER) || std::exchange(m_bWarned, TRUE)) return;
  CString text, title;
  text.LoadString(IDS_ALL_SERVERS);
  GetSettingsDlg()->GetWindowText(title);
  if (MessageBox(text, title, MB_YESNO | MB_ICONEXCLAMATION) != IDYES)
    CheckDlgButton(IDC_REMOVE_FROM_SERVER, FALSE);
}

void CMailReadPage::OnAttachmentFilters() {
  CAttachmentFiltersDlg(GetEdited().GetName(), this).DoModal();
}

void CMailReadPage::OnChangeFont() {
  if (m_font.Choose(*this)) SetModified();
}

void CMailReadPage::OnRestoreDefaults() {
  CMail defaults;
  ShowInstead(defaults);
}

BOOL CMailReadPage::Take(CMail& mail) {
  if (!UpdateData(TRUE)) return FALSE;
  TakeValues(mail, boxes);
  mail.SetRemoveReadMailDays(static_cast<DWORD>(m_nRemoveDays));
  mail.SetMarkAsReadSeconds(static_cast<DWORD>(m_nMarkSeconds));
  mail.SetReadPlaintextFontName(m_font.Get().name);
  mail.SetReadPlaintextFontSize(m_font.Get().size);
  mail.SetReadPlaintextFontStyleFlags(m_font.Get().style);
  return TRUE;
}
