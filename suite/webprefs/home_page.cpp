#include "suite/webprefs/home_page.h"

#include "suite/pathkit/pathkit.h"

namespace {

// A whole address, "www.example.org" or a page on the disk; no words.
bool isAddress(const CString& address) {
  const int scheme = address.Find(':');
  const CString host = address.Mid(address.Find("//") + 2).SpanExcluding("/");
  return address.IsEmpty() || (scheme > 0 && (address.Find("//") < 0 || host.Find(' ') < 0));
}

}  // namespace

BEGIN_MESSAGE_MAP(CBrowserHomePage, CBrowserPage)
ON_BN_CLICKED(IDC_USE_PROXY, &CBrowserHomePage::UpdateControls)
ON_BN_CLICKED(IDC_USE_DEFAULT, &CBrowserHomePage::OnUseDefault)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CBrowserHomePage::OnRestoreDefaults)
END_MESSAGE_MAP()

void CBrowserHomePage::Show(const CBrowser& browser) {
  SetDlgItemText(IDC_HOME_PAGE, browser.GetHomePage());
  const BOOL proxy = browser.GetEnableProxy();
  CheckDlgButton(IDC_USE_PROXY, proxy != 0);
  if (proxy) {
    SetDlgItemText(IDC_PROXY_ADDRESS, browser.GetProxyAddress());
    SetDlgItemInt(IDC_PROXY_PORT, browser.GetProxyPort(), FALSE);
    CheckDlgButton(IDC_BYPASS_PROXY, browser.GetBypassProxy() != 0);
  }
  UpdateControls();
}

void CBrowserHomePage::UpdateControls() {
  Enable({IDC_PROXY_ADDRESS, IDC_PROXY_PORT, IDC_BYPASS_PROXY}, IsDlgButtonChecked(IDC_USE_PROXY));
}

void CBrowserHomePage::OnUseDefault() { SetDlgItemText(IDC_HOME_PAGE, CBrowser().GetHomePage()); }

void CBrowserHomePage::OnRestoreDefaults() {
  CBrowser defaults;
  ShowInstead(defaults);
}

BOOL CBrowserHomePage::Take(CBrowser& browser) {
  CString address;
  CURL::MakeURL(GetText(IDC_HOME_PAGE), address);
  if (!isAddress(address)) {
    ShowWarning(IDS_NO_HOME_PAGE, IDC_HOME_PAGE);
    return FALSE;
  }
  browser.SetHomePage(address);
  const bool proxy = IsDlgButtonChecked(IDC_USE_PROXY) != 0;
  browser.SetEnableProxy(proxy);
  if (!proxy) return TRUE;  // its address stays for the next time
  browser.SetProxyAddress(GetText(IDC_PROXY_ADDRESS));
  browser.SetProxyPort(GetDlgItemInt(IDC_PROXY_PORT, nullptr, FALSE));
  browser.SetBypassProxy(IsDlgButtonChecked(IDC_BYPASS_PROXY) != 0);
  return TRUE;
}
