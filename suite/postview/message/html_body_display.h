// A message's body in the HTML control. No script of it runs. A link leaves the message only when
// the person clicks it, and only for the web, a file server or a mail address.
#pragma once

#include "platform/html/html.h"
#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postview/message/body_display.h"

class CHTMLBodyDisplayDocHostUIHandler;

class CHTMLBodyDisplay : public CWebBrowser2, public CTempFileCreator, public CBodyDisplay {
 public:
  explicit CHTMLBodyDisplay(CWnd* owner);
  ~CHTMLBodyDisplay() override;

  void DisplayFile(CString path) override;
  void ShowLocked() override;
  void ShowBlank() override;
  CWnd* GetWindow() override { return this; }
  void SetFocus() override;
  BOOL HasFocus() override;
  BOOL CanCopy() override;
  void Copy() override;
  void SelectAll() override;
  void Find() override;
  BOOL PageDown() override { return Scroll("pageDown"); }
  BOOL PageUp() override { return Scroll("pageUp"); }

  bool IsBusy() const { return m_bBusy; }

 protected:
  BOOL PreTranslateMessage(MSG* message) override;
  void OnBeforeNavigate2(IDispatch* frame, VARIANT* url, VARIANT* flags, VARIANT* target,
                         VARIANT* postData, VARIANT* headers, BOOL* cancel);
  void OnStatusTextChange(LPCSTR link);
  void OnNewWindow2(IDispatch** control, BOOL* cancel);
  void OnNavigateComplete2(IDispatch* frame, VARIANT* url);
  void OnDocumentComplete(IDispatch* frame, VARIANT* url);
  LRESULT OnOpenLink(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()

 private:
  void ShowOwnPage(UINT textID);
  void ShowPage(const CString& path);
  bool IsOwnFile(const CString& url) const;
  bool Scroll(const char* part);
  CComQIPtr<IHTMLDocument2> GetPage();

  CComPtr<CHTMLBodyDisplayDocHostUIHandler> m_pHandler;
  BOOL m_bBusy = FALSE;
  CString m_strFile;  // shown now
  CString m_strLink;  // clicked, and not yet followed
  CComPtr<IDispatch> m_pTopDocument;
  std::vector<CComPtr<IDispatch>> m_knownFrames;
};
