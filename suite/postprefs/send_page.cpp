#include "suite/postprefs/send_page.h"

BEGIN_MESSAGE_MAP(CMailSendPage, CMailPage)
ON_BN_CLICKED(IDC_CHANGE_FONT, &CMailSendPage::OnChangeFont)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CMailSendPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr TickBox<CMail> boxes[] = {
    {IDC_SPELL_CHECK, &CMail::GetSpellCheck, &CMail::SetSpellCheck},
    {IDC_ADD_RECIPIENTS, &CMail::GetAutoAddToAddressBookOnSend,
     &CMail::SetAutoAddToAddressBookOnSend},
    {IDC_WARN_ATTACHMENTS, &CMail::GetDontWarnAttachments, &CMail::SetDontWarnAttachments, true},
    {IDC_CONFIRM_DELIVERY, &CMail::GetDontConfirmDelivery, &CMail::SetDontConfirmDelivery, true},
};

}  // namespace

BOOL CMailSendPage::OnInitDialog() {
  CMailPage::OnInitDialog();
  for (const char* const format : {"HTML", "Plain Text"})
    SendDlgItemMessage(IDC_MESSAGE_FORMAT, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(format));
  return TRUE;
}

void CMailSendPage::Show(const CMail& mail) {
  ShowValues(mail, boxes);
  SetDlgItemText(IDC_SEND_NAME, mail.GetSendName());
  SetDlgItemText(IDC_SIGNATURE, mail.GetSignature());
  SendDlgItemMessage(IDC_MESSAGE_FORMAT, CB_SETCURSEL, mail.GetWriteMessgeFormat());
  m_font.Show(*this, {mail.GetWritePlaintextFontName(), mail.GetWritePlaintextFontSize(),
                      mail.GetWritePlaintextFontStyleFlags()});
}

void CMailSendPage::OnChangeFont() {
  if (m_font.Choose(*this)) SetModified();
}

void CMailSendPage::OnRestoreDefaults() {
  CMail defaults;
  defaults.Load(GetEdited().GetName());
  defaults.RestoreDefaults();
  ShowInstead(defaults);
}

BOOL CMailSendPage::Take(CMail& mail) {
  TakeValues(mail, boxes);
  mail.SetSendName(GetText(IDC_SEND_NAME));
  CString signature;
  GetDlgItemText(IDC_SIGNATURE, signature);
  mail.SetSignature(signature);
  mail.SetWriteMessgeFormat(
      static_cast<DWORD>(SendDlgItemMessage(IDC_MESSAGE_FORMAT, CB_GETCURSEL)));
  mail.SetWritePlaintextFontName(m_font.Get().name);
  mail.SetWritePlaintextFontSize(m_font.Get().size);
  mail.SetWritePlaintextFontStyleFlags(m_font.Get().style);
  return TRUE;
}
