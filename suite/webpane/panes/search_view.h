// The Search pane.
#pragma once

#include "suite/webpane/view/hosted_pane.h"

// Keeps the provider's search page and its results, while the pages found open in browser windows.
class CSearchView : public CRedirectedHtmlView {
  DECLARE_DYNCREATE(CSearchView)
 public:
  CSearchView();

 protected:
  Place PlaceFor(IDispatch* frame, CString& address) override;
};
