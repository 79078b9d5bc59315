// Prints the page of a control, with the dialog for it or on the usual printer. On the thread of
// the control's window, which is told when it fails. Once it is done or given up, `finished` is
// called there.
#pragma once

#include "platform/html/control/page_client.h"

namespace platform::html {

// `title` names the job. `site`: of a page that asks for it by itself.
void printPage(
    HWND window, PageClient& page, bool ask, const QString& title, const QString& site = {},
    const std::function<void()>& finished = [] {});

}  // namespace platform::html
