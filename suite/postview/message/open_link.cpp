#include "suite/postview/message/open_link.h"

#include <algorithm>
#include <vector>

#include "platform/shell/shell.h"
#include "suite/pathkit/url.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/prefskit/document_component.h"
#include "suite/webprefs/component_ids.h"

namespace {

constexpr char mailScheme[] = "mailto:";
constexpr const char* linkSchemes[] = {mailScheme, "http://", "https://", "ftp://"};

bool hasScheme(const CString& address, const char* scheme) {
  const CString wanted(scheme);
  return address.Left(wanted.GetLength()).CompareNoCase(wanted) == 0;
}

void writeTo(const CString& link) {
  constexpr int longest = 2047;
  const CString part = link.Left(longest);
  std::vector<char> address(part.GetString(), part.GetString() + part.GetLength() + 1);
  GetMailFrameMgr().NewMessage(CURL::ExtractMailAddress(address.data()), "", "", "", "");
}

}  // namespace

bool isLinkAddress(const CString& address) {
  return std::ranges::any_of(linkSchemes, [&](const char* scheme) {
    return hasScheme(address, scheme) && address.GetLength() > CString(scheme).GetLength();
  });
}

void openLink(const CString& address, CWnd* owner) {
  if (!isLinkAddress(address)) return;
  if (hasScheme(address, mailScheme)) return writeTo(address);
  const prefskit::DocumentComponent browser(browserComponent);
  if (browser.call("IsQuorvantaDefaultBrowser") && browser.call("NavigateTo", address.GetString()))
    return;
  ShellExecute(owner->GetSafeHwnd(), "open", address, nullptr, nullptr, SW_SHOWNORMAL);
}
