// Pages in windows: the WebBrowser control and its wrappers, the pages' own interfaces, the editor.
#pragma once

#include "platform/html/document_host.h"
#include "platform/html/html_document.h"
#include "platform/html/html_editor.h"
#include "platform/html/html_view.h"
#include "platform/html/web_browser.h"
#include "platform/html/web_browser_window.h"
