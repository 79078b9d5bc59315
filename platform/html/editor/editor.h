// The editing component: a page whose scripts never run and whose links lead nowhere, because the
// person writes in it. Used on the thread of its window. When the page's process dies, the page
// comes back with the newest text that is known.
#pragma once

#include <mutex>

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

  struct Written {
    QString html;
    QJsonValue caret;
  };

  explicit Editor(HWND window) : window_(window) {}
  void show(const Written& text);
  void shown();
  void bringBack();
  std::optional<Written> written() const;
  void take(const QJsonValue& text, int number);
  // For the screen thread.
  void keepSoon();
  void keep();
  void lose();
  void changed(const QJsonObject& look);
  void wantsMenu(const MenuWish& wish);
  void close();

  static constexpr int shortestPause = 300;  // milliseconds
  // Then no page comes any more, or this text ends every process.
  static constexpr int mostLosses = 3;

  const HWND window_;
  PageClient page_;
  QString base_;
  int shownPage_ = 0;
  std::atomic<bool> isReady_ = false;
  std::atomic<int> lastText_ = 0;  // its number: what is heard of a former one is out of date
  mutable std::mutex lock_;
  std::optional<Written> written_;  // the newest that is known
  bool isBack_ = false;             // after the page's process had died
  bool wasThere_ = false;           // for the person
  int losses_ = 0;                  // since the page was there last
  bool isKeeping_ = false;          // the screen thread's, as the next
  int keepPause_ = shortestPause;
  bool isChanged_ = false;
  bool isClosed_ = false;
  QJsonObject look_;  // of the text at the caret
  PageSelection selection_;
  CComPtr<IDocHostUIHandler> handler_;
};

}  // namespace platform::html
