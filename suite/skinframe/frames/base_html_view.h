// The base of the components' views that show web pages.
#pragma once

#include "platform/html/html_view.h"

// Its first update leaves it to the component which page is shown first.
class EXPORTED CBaseHtmlView : public CHtmlView {
  DECLARE_DYNAMIC(CBaseHtmlView)
 public:
  void OnInitialUpdate() override { CFormView::OnInitialUpdate(); }
  virtual void ConnectionTerminated() {}

 protected:
  CBaseHtmlView() = default;
  ~CBaseHtmlView() override = default;
  DECLARE_MESSAGE_MAP()
};
