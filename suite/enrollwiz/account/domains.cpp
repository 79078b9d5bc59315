#include "suite/enrollwiz/account/domains.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/resource.h"
#include "suite/provider/provider.h"

namespace {

constexpr LONG errorFieldEmpty = 4306;
constexpr LONG errorBadNetName = 67;

// A combo box keeps the kind with which it was made.
void makeDropDownList(CWnd& dialog, int comboId) {
  CWnd* const before = dialog.GetDlgItem(comboId);
  CRect place;
  before->GetWindowRect(&place);
  dialog.ScreenToClient(&place);
  constexpr int listHeight = 120;
  place.bottom += listHeight;
  const DWORD style =
      (before->GetStyle() & ~DWORD{CBS_DROPDOWN | CBS_AUTOHSCROLL}) | CBS_DROPDOWNLIST | WS_VSCROLL;
  const HWND neighbour = ::GetWindow(*before, GW_HWNDPREV);
  CFont* const font = before->GetFont();
  before->DestroyWindow();
  const HWND made = ::CreateWindowEx(0, "ComboBox", "", style, place.left, place.top, place.Width(),
                                     place.Height(), dialog, HMENU(static_cast<DWORD>(comboId)),
                                     AfxGetInstanceHandle(), nullptr);
  ::SetWindowPos(made, neighbour, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  CWnd::FromHandle(made)->SetFont(font);
}

// The provider may have told another list since.
void replaceByStored(bool retrieving, CStringArray& domains, CString& chosen) {
  const CString name = retrieving ? "DomainsRetrieve" : "DomainsCreate";
  const CString list = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, name);
  if (list.IsEmpty()) return;
  domains.RemoveAll();
  StringToStringArray(list, domains, '|');
  chosen = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, name + "Def");
}

bool canBeTyped(const CComboBox& box) {
  return (box.GetStyle() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST;
}

}  // namespace

void fillDomains(CWnd& dialog, int comboId, bool retrieving) {
  CSetupCfg& configuration = theApp.GetConfiguration();
  if (!retrieving && !configuration.GetUserEnteredDomain()) makeDropDownList(dialog, comboId);
  CStringArray domains;
  domains.Copy(retrieving ? configuration.GetRetrieveDomains() : configuration.GetCreateDomains());
  if (domains.IsEmpty()) domains.Add(provider::domain);
  CString chosen;
  replaceByStored(retrieving, domains, chosen);
  auto& box = *static_cast<CComboBox*>(dialog.GetDlgItem(comboId));
  box.ResetContent();
  for (int i = 0; i < domains.GetSize(); ++i) {
    CString domain = domains[i];
    if (!domain.Trim().IsEmpty()) box.AddString(domain);
  }
  const int found = chosen.IsEmpty() ? -1 : box.FindStringExact(-1, chosen);
  box.SetCurSel(std::max(found, 0));
}

void setDomain(CWnd& dialog, int comboId, const CString& domain) {
  auto& box = *static_cast<CComboBox*>(dialog.GetDlgItem(comboId));
  if (domain.IsEmpty()) return;
  if (const int found = box.FindStringExact(-1, domain); found >= 0)
    box.SetCurSel(found);
  else if (canBeTyped(box))
    box.SetWindowText(domain);
}

LONG CheckDomain(CString domain, CString& message) {
  domain.Trim();
  if (domain.IsEmpty()) {
    message.LoadString(IDS_DOMAIN_REQUIRED);
    return errorFieldEmpty;
  }
  if (domain.Find(' ') >= 0) {
    message.LoadString(IDS_DOMAIN_SPACES);
    return errorBadNetName;
  }
  const int period = domain.ReverseFind('.');
  if (period > 0 && period < domain.GetLength() - 1) return 0;
  message.LoadString(IDS_DOMAIN_PERIOD);
  return errorBadNetName;
}
