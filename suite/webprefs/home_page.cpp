#include "suite/webprefs/home_page.h"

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
  browser.SetHomePage(GetText(IDC_HOME_PAGE));
  const bool proxy = IsDlgButtonChecked(IDC_USE_PROXY) != 0;
  browser.SetEnableProxy(proxy);
  if (!proxy) return TRUE;  // its address stays for the next time
  browser.SetProxyAddress(GetText(IDC_PROXY_ADDRESS));
  browser.SetProxyPort(GetDlgItemInt(IDC_PROXY_PORT, nullptr, FALSE));
  browser.SetBypassProxy(IsDlgButtonChecked(IDC_BYPASS_PROXY) != 0);
  return TRUE;
}
