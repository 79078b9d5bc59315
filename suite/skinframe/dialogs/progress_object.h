// The object through which the connection manager and the registration client report to a program's
// connection dialog. A program that shows one registers this class under a CLSID of its own and
// publishes that with SetProgressCLSID.
#pragma once

#include "platform/com/module.h"
#include "suite/interfaces/progress.h"
#include "suite/skinframe/dialogs/connection_dialog.h"

// Passes all on to the dialog as messages, except for the server's questions, which it asks itself:
// their answer is the call's result. The dialog stays open while such an object exists.
class ProgressObject : public CComObjectRoot<IProgress> {
 public:
  ProgressObject() { setAlive(true); }
  ~ProgressObject() override { setAlive(false); }

  HRESULT Update(BSTR status, BSTR errorStatus, LONG command) override {
    const std::string text = platform::bstrText(status), detail = platform::bstrText(errorStatus);
    if (command & (progressYesNo | progressOkCancel)) return ask(text, command);
    // Two texts, each with its zero; the dialog frees them.
    char* texts = nullptr;
    if (!text.empty() || !detail.empty()) {
      texts = new char[text.size() + detail.size() + 2];
      std::memcpy(texts, text.c_str(), text.size() + 1);
      std::memcpy(texts + text.size() + 1, detail.c_str(), detail.size() + 1);
    }
    if (!post(WM_PROGRESS_UPDATE, command, reinterpret_cast<LPARAM>(texts))) delete[] texts;
    return S_OK;
  }

  HRESULT Done(LONG module, LONG result, BSTR error, BSTR helpFile, LONG helpId,
               LONG rasError) override {
    if (CConnectionDlg* const dialog = CProgressBase::m_pProgressDlg) {
      const bool failed = result == E_FAIL || result == E_ACCESSDENIED;
      dialog->SetErrorInfo(
          failed ? platform::bstrText(error).c_str() : nullptr, static_cast<DWORD>(helpId),
          failed ? platform::bstrText(helpFile).c_str() : nullptr, static_cast<DWORD>(rasError));
    }
    post(WM_PROGRESS_DONE, module, result);
    return S_OK;
  }

 private:
  static void setAlive(bool alive) {
    if (CProgressBase::m_pProgressDlg) CProgressBase::m_pProgressDlg->m_bProgressAlive = alive;
  }
  static bool post(UINT message, LONG wParam, LPARAM lParam) {
    CConnectionDlg* const dialog = CProgressBase::m_pProgressDlg;
    return dialog && dialog->GetSafeHwnd() &&
           dialog->PostMessage(message, static_cast<WPARAM>(wParam), lParam);
  }
  static HRESULT ask(const std::string& question, LONG command) {
    const bool yesNo = command & progressYesNo;
    CConnectionDlg* const dialog = CProgressBase::m_pProgressDlg;
    const int answer =
        dialog ? dialog->Ask(question.c_str(), yesNo ? MB_YESNO : MB_OKCANCEL) : int{IDCANCEL};
    return answer == (yesNo ? IDYES : IDOK) ? S_OK : S_FALSE;
  }
};
