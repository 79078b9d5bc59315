#include "suite/skinframe/dialogs/message_box.h"

#include "suite/skinframe/dialogs/message_box_dialog.h"
#include "suite/skinframe/dialogs/tab_page.h"
#include "suite/skinframe/frames/base_mdi_child.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

namespace {

// What the size was on 32-bit systems; some callers still give it.
constexpr DWORD oldRecordSize = 48;

UINT askForHelpFile() {
  static const UINT number = RegisterWindowMessage("OHGetHelpFile");
  return number;
}

// The help file of the program's main window, else of the program.
CString commonHelpFile() {
  CWnd* const main = AfxGetMainWnd();
  const LRESULT answer = main ? main->SendMessage(askForHelpFile()) : 0;
  if (answer) return reinterpret_cast<const char*>(answer);
  const CWinApp* const app = AfxGetApp();
  return app ? app->m_pszHelpFilePath : CString();
}

// Where a message without an owner belongs.
CWnd* windowAtWork() {
  CWnd* const main = AfxGetMainWnd();
  auto* const frame = dynamic_cast<CFrameWnd*>(main);
  return frame ? frame->GetActiveFrame() : main;
}

int show(CWnd* owner, const char* text, const char* caption, UINT type, UINT helpId,
         const CString& helpFile) {
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = owner ? owner->GetSafeHwnd() : HWND();
  box.lpszText = text;
  box.lpszCaption = caption;
  box.uType = type | (helpId && !helpFile.IsEmpty() ? MB_HELP : 0);
  box.hInstance = AfxGetResourceHandle();
  box.lpszHelpFile = helpFile;
  box.dwHelpID = helpId;
  return EMessageBoxEx(&box);
}

CString textOf(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}

CString textAbout(UINT id, const char* appName) {
  CString text = skinframe::libraryString(id);
  text.Replace("%1", appName);
  return text;
}

constexpr UINT sameAsText = static_cast<UINT>(-1);

// Presses its first button when its time is over.
class TimedMessageBox : public CEMessageBox {
 public:
  TimedMessageBox(const EMSGBOXEXPARAMS& parameters, DWORD seconds)
      : CEMessageBox(parameters), m_dwSeconds(seconds) {}

 protected:
  BOOL OnInitDialog() override {
    CEMessageBox::OnInitDialog();
    constexpr UINT second = 1000;
    if (m_dwSeconds && !SetTimer(timer, second)) EndDialog(IDCANCEL);
    return FALSE;
  }
  void OnTimer(UINT_PTR) override {
    if (--m_dwSeconds == 0) {
      KillTimer(timer);
      PostMessage(WM_COMMAND, IDC_MESSAGE_BUTTON);
    } else {
      // In sight; the keyboard stays where the person works.
      SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
  }

 private:
  static constexpr UINT_PTR timer = 15;
  DWORD m_dwSeconds;

  DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(TimedMessageBox, CEMessageBox)
ON_WM_TIMER()
END_MESSAGE_MAP()

// Holds nobody up, and goes when the person has turned to the window behind it.
class Notice : public CEMessageBox {
 public:
  using CEMessageBox::CEMessageBox;

 protected:
  BOOL OnInitDialog() override {
    constexpr UINT toRead = 1000;
    if (CWnd* const owner = GetWindow(GW_OWNER); owner && SetTimer(timer, toRead))
      owner->EnableWindow();
    return CEMessageBox::OnInitDialog();
  }
  void OnTimer(UINT_PTR) override {
    if (GetForegroundWindow() == GetWindow(GW_OWNER)) PostMessage(WM_COMMAND, IDC_MESSAGE_BUTTON);
  }

 private:
  static constexpr UINT_PTR timer = 15;

  DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(Notice, CEMessageBox)
ON_WM_TIMER()
END_MESSAGE_MAP()

}  // namespace

int EMessageBoxEx(EMSGBOXEXPARAMS* parameters) {
  if (!parameters ||
      (parameters->cbSize != sizeof *parameters && parameters->cbSize != oldRecordSize))
    return 0;
  CEMessageBox box(*parameters);
  return box.GetAnswer(box.DoModal());
}

int EMessageBox(CWnd* parent, const char* text, const char* caption, UINT type,
                const char* checkText, BOOL checked, const char* buttons) {
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = parent ? parent->GetSafeHwnd() : HWND();
  box.lpszText = text;
  box.lpszCaption = caption;
  box.lpszButtons = buttons;
  box.lpszCheck = checkText;
  box.bChecked = checked;
  box.uType = type;
  return EMessageBoxEx(&box);
}

int EMessageBox(const char* text, UINT type, UINT helpId, const char* helpFile) {
  return EMessageBox(text, nullptr, type, helpId, helpFile);
}

int EMessageBox(const char* text, const char* caption, UINT type, UINT helpId,
                const char* helpFile) {
  CWnd* const owner = windowAtWork();
  CString file = helpFile;
  auto* const document = dynamic_cast<CBaseMDIChildWnd*>(owner);
  if (file.IsEmpty() && document) file = document->GetHelpFile();
  if (file.IsEmpty()) file = commonHelpFile();
  return show(owner, text, caption, type, helpId, file);
}

int EMessageBox(UINT textId, UINT type, UINT helpId, const char* helpFile) {
  return EMessageBox(textOf(textId), type, helpId == sameAsText ? textId : helpId, helpFile);
}

int CEDialog::EMessageBox(const char* text, UINT type, UINT helpId, const char* helpFile) {
  CString file = helpFile;
  if (file.IsEmpty()) file = m_strHelpFile;
  if (file.IsEmpty()) file = commonHelpFile();
  return show(this, text, nullptr, type, helpId, file);
}

int CEDialog::EMessageBox(UINT textId, UINT type, UINT helpId, const char* helpFile) {
  return EMessageBox(textOf(textId), type, helpId == sameAsText ? textId : helpId, helpFile);
}

int CEDialog::MessageBox(const char* text, const char* caption, UINT type, const char* checkText,
                         BOOL checked, const char* buttons) {
  return ::EMessageBox(this, text, caption, type, checkText, checked, buttons);
}

int ENotice(const char* text, const char* caption, const char* checkText) {
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.lpszText = text;
  box.lpszCaption = caption;
  box.lpszCheck = checkText;
  box.uType = MB_ICONINFORMATION;
  Notice notice(box);
  return notice.GetAnswer(notice.DoModal());
}

void ETimedMessageBox(HWND owner, const char* text, const char* caption, DWORD seconds, UINT type) {
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = owner;
  box.lpszText = text;
  box.lpszCaption = caption;
  box.uType = type ? type : MB_ICONINFORMATION;
  TimedMessageBox(box, seconds).DoModal();
}

// The text adds the word by which titles of setup end.
BOOL ExitMessageBox(CWnd* parent, const char* appName) {
  constexpr char ending[] = " Setup";
  CString product = appName;
  if (product.Right(sizeof ending - 1) == ending)
    product = product.Left(product.GetLength() - static_cast<int>(sizeof ending - 1));
  return EMessageBox(parent, textAbout(IDS_EXIT_SETUP, product), appName,
                     MB_YESNO | MB_ICONQUESTION, nullptr, FALSE,
                     skinframe::libraryString(IDS_EXIT_SETUP_BUTTONS)) == IDNO;
}

BOOL RestartMessage(CWnd* parent, const char* caption, const char* appName, BOOL mustRestart) {
  if (mustRestart) {
    EMessageBox(parent, textAbout(IDS_RESTART_REQUIRED, appName), caption, MB_ICONEXCLAMATION,
                nullptr, FALSE, skinframe::libraryString(IDS_RESTART_BUTTON));
    return TRUE;
  }
  return EMessageBox(parent, textAbout(IDS_RESTART_CHOICE, appName), caption,
                     MB_YESNO | MB_ICONQUESTION, nullptr, FALSE,
                     skinframe::libraryString(IDS_RESTART_CHOICE_BUTTONS)) == IDYES;
}
