/*
 * Fills a drop-down with the profile's own account and then its further servers. m_accounts runs
 * parallel to the items, so that an index from the one serves in the other; a box that sorts its
 * items would break this. FillAccounts has to run before there is anything to select or read.
 */
#include "suite/postview/address/address_combo_box.h"

#include "suite/basekit/basekit.h"
#include "suite/postprefs/mail.h"
#include "suite/postview/address/address_rich_edit_ctrl.h"

BEGIN_MESSAGE_MAP(CAddressComboBox, CComboBox)
ON_WM_CHAR()
END_MESSAGE_MAP()

bool CAddressComboBox::FillAccounts() {
  CMail mail;
  mail.Load(CProfileReg::GetDefaultProfileName());
  ResetContent();
  m_accounts.clear();
  AddAccount({mail.GetSendName(), mail.GetSTR(CProfile::EmailAddress), mail.GetOutServer()});
  const CMail::Servers& servers = mail.GetServers();
  for (int i = 0; i < servers.GetSize(); ++i)
    AddAccount({servers[i].GetAccountName(), servers[i].GetEmailAddress(),
                servers[i].GetOutgoingServer()});
  SetCurSel(0);
  return true;
}

void CAddressComboBox::AddAccount(const TAccount& account) {
  CString text;
  text.Format("%s (%s) %s", account.m_strName.GetString(), account.m_strAddress.GetString(),
              account.m_strServer.GetString());
  AddString(text);
  m_accounts.push_back(account);
}

CAddressComboBox::TAccount CAddressComboBox::GetSelected() const {
  // Without a window, or with nothing selected (CB_ERR is -1), the answer is an account of empty
  // strings.
  const int selected = m_hWnd ? GetCurSel() : CB_ERR;
  return selected < 0 ? TAccount() : m_accounts[static_cast<std::size_t>(selected)];
}

void CAddressComboBox::SelectAddress(const CString& address) {
  for (std::size_t i = 0; i < m_accounts.size(); ++i) {
    if (m_accounts[i].m_strAddress.CompareNoCase(address) != 0) continue;
    SetCurSel(static_cast<int>(i));
    return;
  }
}

void CAddressComboBox::OnChar(UINT character, UINT repeat, UINT flags) {
  // Tab doesn't reach the base class; the parent is told of it instead, with 1 when Shift is held.
  if (character != VK_TAB) return CComboBox::OnChar(character, repeat, flags);
  GetParent()->PostMessage(WM_ADDRESSCTRL_TAB, GetKeyState(VK_SHIFT) < 0 ? 1 : 0, m_hWnd.number());
}
