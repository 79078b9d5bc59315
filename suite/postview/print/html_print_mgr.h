// Prints messages, one at a time, from a page that nobody sees.
#pragma once

#include <functional>
#include <memory>

#include "platform/html/html.h"
#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postview/attach/message_use.h"

class CHTMLPrintMgr : public CWebBrowser2 {
 public:
  // `finished` is called whenever a message was printed or can't be.
  explicit CHTMLPrintMgr(std::function<void()> finished) : m_finished(std::move(finished)) {}

  bool CreatePrintWindow();
  virtual BOOL PrintMessage(DWORD folder, DWORD message);  // FALSE: it can't be opened

 protected:
  void OnBeforeNavigate2(IDispatch* frame, VARIANT* url, VARIANT* flags, VARIANT* target,
                         VARIANT* data, VARIANT* headers, BOOL* cancel);
  void OnDocumentComplete(IDispatch* frame, VARIANT* url);
  void OnPrinted() { Finish(); }
  void OnTimer(UINT_PTR timer) override;
  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()

 private:
  void Finish();

  const std::function<void()> m_finished;
  BOOL m_bHasPage = FALSE;
  CMessageUse m_use;  // its pictures lie beside the page
  std::unique_ptr<CTempFileCreator> m_pFiles;
};
