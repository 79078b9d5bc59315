// The dialog behind which a program dials, or registers an account.
#pragma once

#include <atomic>
#include <memory>

#include "suite/skinframe/dialogs/dialog.h"
#include "suite/skinframe/dialogs/progress_client.h"

// What a connection dialog does; combined.
enum ConnectionDialogType : DWORD {
  PD_DIAL = 0x1,                      // the profile given by SetData
  PD_REGSERVER = 0x2,                 // the registration server, and then a transaction with it
  PD_BITMAPS = 0x4,                   // shows progress by two pictures
  PD_MOVIE = 0x8,                     // shows the clip that the install script names
  PD_USE_EXISTING_CONNECTION = 0x10,  // a transaction over the connection that is up
  PD_LAN = 0x20,                      // the computer is on line without dialing
};

// Posted to the dialog by itself and by the program's progress object.
#define WM_PROGRESS_DESTROY 5120  // wParam: the result
#define WM_PROGRESS_UPDATE 5121   // wParam: command, lParam: two texts (new char[]) or 0
#define WM_PROGRESS_DONE 5122     // wParam: module, lParam: HRESULT
#define WM_PROGRESS_START 5123

inline constexpr char connectionDialogCaption[] = "Quorvanta 5.0";  // also of its message boxes

class CEMessageBox;
class CProgressBitmap;

// What GetError tells.
enum ConnectionDialogError : int {
  connectionSucceeded = 0,
  connectionRefused = 5,         // wrong user name or password
  connectionServerMessage = 13,  // the server refused some data; another try may follow
  connectionFailed = 31,
  connectionTooManyTries = 103,  // the fourth server message
  connectionCancelled = 1223,
  connectionNotStarted = 1225,
  connectionInUse = 2404,  // another dial-up connection is up
};

// DoModal gives IDOK when the connection or the transaction succeeded, else IDCANCEL, and GetError
// tells why. After a server message the same object may be shown again; the line stays up for it.
class EXPORTED CConnectionDlg : public CEDialog {
  DECLARE_DYNCREATE(CConnectionDlg)
 public:
  // `action` is a tagModeType; template 0 is the library's own.
  CConnectionDlg(DWORD type, LONG action, UINT templateId = 0, CWnd* parent = nullptr);
  ~CConnectionDlg() override;

  void SetType(DWORD type) { m_dwType = type; }
  DWORD GetType() const { return m_dwType; }
  void SetData(const char* connectoid, const char* location);
  void SetUseMovie();
  void SetBitmaps(int fullId, int emptyId, int steps);
  void SetBitmaps(const CString& fullFile, const CString& emptyFile, int steps);

  int GetError() const { return m_nError; }
  int GetAttempts() const { return m_nAttempts; }
  DWORD GetLastCommand() const { return m_dwLastCommand; }  // the server's ProgressCommand bits

  // From any thread.
  HRESULT SetErrorInfo(const char* text, DWORD helpId, const char* helpFile, DWORD rasError);
  HRESULT GetErrorInfo(CString& text, DWORD& helpId, CString& helpFile);

  // A question of the server's; IDCANCEL also when the dialog closes meanwhile.
  int Ask(const char* question, UINT buttons);

  // The dialog closes only after the program's progress object is gone. The object sets this.
  std::atomic<BOOL> m_bProgressAlive = FALSE;

 protected:
  CConnectionDlg();
  void Init();
  void SetTitle();
  void SetError(int error);  // the first one counts
  void PostDestroyMessage(int result);

  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  void OnTimer(UINT_PTR timer) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnCancelButton();
  LRESULT OnDestroyDlg(WPARAM result, LPARAM lParam);
  LRESULT OnUpdate(WPARAM command, LPARAM texts);
  LRESULT OnDone(WPARAM module, LPARAM result);
  LRESULT OnStart(WPARAM wParam, LPARAM lParam);

  CString m_strStatus;
  CString m_strDetail;
  LONG m_lAction = 0;
  CProgressBase m_progress;
  std::unique_ptr<CWnd> m_pPicture;     // a clip or the two pictures
  CProgressBitmap* m_pSteps = nullptr;  // m_pPicture, if it is the pictures
  DWORD m_dwType = 0;
  BOOL m_bProductInstalled = FALSE;
  BOOL m_bShown = FALSE;
  BOOL m_bReuseObject = FALSE;  // shown before
  BOOL m_bDialing = FALSE;      // the connection manager will tell the end
  BOOL m_bProgressSeen = FALSE;
  BOOL m_bDialedRegServer = FALSE;
  BOOL m_bDirectCall = FALSE;
  BOOL m_bCancelAllowed = FALSE;
  BOOL m_bCloseRequested = FALSE;
  BOOL m_bClosing = FALSE;
  BOOL m_bReadyToClose = FALSE;
  int m_nResult = IDOK;
  int m_nError = connectionSucceeded;
  int m_nAttempts = 0;  // how often the server has refused
  DWORD m_dwLastCommand = 0;
  int m_nSteps = 0;
  UINT m_nFullID = 0;
  UINT m_nEmptyID = 0;
  CString m_strFullFile;
  CString m_strEmptyFile;
  CString m_strConnectoid;
  CString m_strLocation;

  DECLARE_MESSAGE_MAP()

 private:
  void ShowPictures(const CRect& place);
  void ShowMovie(const CRect& place);
  void ShowFlashMovie(const CString& file, const CRect& place);
  void StartDial();
  void StartRegistration();
  void WatchDial(HRESULT started);
  bool IsManagerGone();
  void StartTransaction(bool dialed, DWORD helpId);
  void AllowCancel();
  void ShowStatus(const CString& status, const CString& detail);
  void TakeRefusal(DWORD command, const CString& text);
  void Fail(int error);

  CEMessageBox* m_pQuestion = nullptr;  // the server's, while it is open

  // What the servers reported last.
  CCriticalSection m_lock;
  DWORD m_dwRasError = 0;
  DWORD m_dwErrorHelpID = 0;
  CString m_strError;
  CString m_strErrorHelpFile;
};
