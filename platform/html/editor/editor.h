// The editing component: a page whose scripts never run and whose links lead nowhere, because the
// person writes in it. Used on the thread of its window.
#pragma once

#include "platform/com/module.h"
#include "platform/html/control/page_window.h"
#include "platform/html/document/document.h"
#include "platform/html/html_editor.h"

namespace platform::html {

class Editor : public CComObjectRoot<IDHTMLEdit> {
 public:
  static IUnknown* make(HWND window);

  HRESULT ExecCommand(DHTMLEDITCMDID command, OLECMDEXECOPT option, VARIANT* in,
                      VARIANT* out) override;
  HRESULT QueryStatus(DHTMLEDITCMDID command, DHTMLEDITCMDF* status) override;
  HRESULT put_DocumentHTML(BSTR html) override;
  HRESULT get_DocumentHTML(BSTR* html) override;
  HRESULT put_BaseURL(BSTR address) override;
  HRESULT get_DOM(IHTMLDocument2** document) override;
  HRESULT get_IsDirty(VARIANT_BOOL* changed) override;
  HRESULT put_IsDirty(VARIANT_BOOL changed) override;

 private:
  friend class EditorDocuments;
  friend class EditorEvents;
  friend class EditorWindow;

  explicit Editor(HWND window) : window_(window) {}
  void shown();
  void changed(const QJsonObject& look);
  void wantsMenu(const MenuWish& wish);
  void close();

  const HWND window_;
  PageClient page_;
  QString base_;
  int shownPage_ = 0;
  bool isReady_ = false;
  bool isChanged_ = false;
  bool isClosed_ = false;
  QJsonObject look_;  // of the text at the caret
  PageSelection selection_;
  CComPtr<IDocHostUIHandler> handler_;
};

}  // namespace platform::html
