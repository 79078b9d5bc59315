// What the provider's page about an account says of its web space.
#pragma once

#include "platform/windows/framework/framework.h"

struct WebSpaceQuota {
  double quota = 0;  // megabytes
  double usage = 0;
};

// Blanks and letter case of the page don't count; what isn't found is 0.
WebSpaceQuota ParseQuotaPage(const CString& page);
// Fetches the page beside the window's work. Once it is known, the window gets the message.
void askForQuota(const CString& address, HWND window, UINT message);
WebSpaceQuota quotaOf(WPARAM wParam, LPARAM lParam);  // of that message
// What stands in the page where the tag stands in the template; empty when it isn't there.
CString ExtractTemplateValue(CString page, CString pattern, CString tag);
