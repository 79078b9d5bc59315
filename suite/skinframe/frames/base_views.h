// The bases of the components' views.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CBaseView : public CView {
  DECLARE_DYNAMIC(CBaseView)
 protected:
  CBaseView() = default;
  ~CBaseView() override = default;
  void OnDraw(CDC*) override {}
  DECLARE_MESSAGE_MAP()
};

// A view made from a dialog template.
class EXPORTED CBaseFormView : public CFormView {
  DECLARE_DYNAMIC(CBaseFormView)
 protected:
  CBaseFormView() : CFormView(0U) {}
  explicit CBaseFormView(UINT dialogId) : CFormView(dialogId) {}
  explicit CBaseFormView(const char* templateName) : CFormView(templateName) {}
  ~CBaseFormView() override = default;
  DECLARE_MESSAGE_MAP()
};
