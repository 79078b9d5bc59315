// The program as an object. A program defines one static object of a class derived from CWinApp;
// the layer runs it: InitInstance, the message loop, ExitInstance. A library may have one as well,
// current while the library's module state is.
#pragma once

#include "platform/com/com.h"
#include "platform/windows/framework/documents/document_manager.h"
#include "platform/windows/framework/thread.h"

class CRecentFileList;

class CWinApp : public CWinThread {
  DECLARE_DYNAMIC(CWinApp)
 public:
  explicit CWinApp(LPCSTR name = nullptr) : CWinApp(AfxGetStaticModuleState(), name) {}
  ~CWinApp() override;

  BOOL InitInstance() override { return TRUE; }
  virtual BOOL InitApplication() { return TRUE; }
  int Run() override;
  int ExitInstance() override;
  BOOL OnIdle(LONG count) override;

  // Settings: sections and entries below HKEY_CURRENT_USER\Software\<key>\<program>, without a
  // key in the program's INI file.
  void SetRegistryKey(LPCSTR key);
  void SetRegistryKey(UINT id) { SetRegistryKey(CString(MAKEINTRESOURCE(static_cast<int>(id)))); }
  UINT GetProfileInt(LPCSTR section, LPCSTR entry, int otherwise);
  BOOL WriteProfileInt(LPCSTR section, LPCSTR entry, int value);
  CString GetProfileString(LPCSTR section, LPCSTR entry, LPCSTR otherwise = nullptr);
  // Null as value deletes the entry, null as entry the section.
  BOOL WriteProfileString(LPCSTR section, LPCSTR entry, LPCSTR value);
  BOOL GetProfileBinary(LPCSTR section, LPCSTR entry, LPBYTE* data,
                        UINT* size);  // freed with delete[]
  BOOL WriteProfileBinary(LPCSTR section, LPCSTR entry, LPBYTE data, UINT size);
  HKEY GetAppRegistryKey();
  HKEY GetSectionKey(LPCSTR section);

  // Pictures, found along the chain of modules.
  HICON LoadIcon(LPCSTR name) const;
  HICON LoadIcon(UINT id) const { return LoadIcon(MAKEINTRESOURCE(static_cast<int>(id))); }
  HICON LoadStandardIcon(LPCSTR name) const { return ::LoadIcon(nullptr, name); }
  HCURSOR LoadCursor(LPCSTR name) const;
  HCURSOR LoadCursor(UINT id) const { return LoadCursor(MAKEINTRESOURCE(static_cast<int>(id))); }
  HCURSOR LoadStandardCursor(LPCSTR name) const { return ::LoadCursor(nullptr, name); }
  virtual void DoWaitCursor(int code);  // 1 begins, -1 ends, 0 shows it again

  virtual int DoMessageBox(LPCSTR text, UINT type, UINT helpId);
  virtual void WinHelp(DWORD_PTR data, UINT command = 1);
  void EnableModeless(BOOL enable);

  // Command line.
  void ParseCommandLine(CCommandLineInfo& info);
  BOOL RunEmbedded() const { return embedded_; }
  BOOL RunAutomated() const { return automated_; }

  // Documents; see document_manager.h.
  void AddDocTemplate(CDocTemplate* documentTemplate);
  POSITION GetFirstDocTemplatePosition() const;
  CDocTemplate* GetNextDocTemplate(POSITION& position) const;
  virtual CDocument* OpenDocumentFile(LPCSTR fileName);
  virtual BOOL SaveAllModified();
  void CloseAllDocuments(BOOL endSession);
  int GetOpenDocumentCount();
  virtual BOOL DoPromptFileName(CString& fileName, UINT titleId, DWORD flags, BOOL openDialog,
                                CDocTemplate* documentTemplate);
  virtual BOOL OnDDECommand(LPSTR command);
  void EnableShellOpen() {}
  void HideApplication();
  void LoadStdProfileSettings(UINT recentFiles = 4);
  void SaveStdProfileSettings();
  virtual void AddToRecentFileList(LPCSTR path);
  BOOL GetPrinterDeviceDefaults(struct PRINTDLG* settings);

  // Commands that a program may take into its message map.
  afx_msg void OnAppExit();
  afx_msg void OnFileNew();
  afx_msg void OnFileOpen();
  afx_msg void OnHelp();
  afx_msg void OnHelpIndex();
  afx_msg void OnContextHelp();
  afx_msg void OnUpdateRecentFileMenu(CCmdUI* item);
  afx_msg BOOL OnOpenRecentFile(UINT id);

  HINSTANCE m_hInstance;
  HINSTANCE m_hPrevInstance;
  LPSTR m_lpCmdLine = nullptr;  // without the program's name
  int m_nCmdShow = SW_SHOWNORMAL;
  CString m_pszAppName;
  CString m_pszExeName;
  CString m_pszHelpFilePath;
  CString m_pszProfileName;
  CString m_pszRegistryKey;
  BOOL m_bHelpMode = FALSE;
  CDocManager* m_pDocManager = nullptr;
  CRecentFileList* m_pRecentFileList = nullptr;
  HGLOBAL m_hDevMode;  // the chosen printer
  HGLOBAL m_hDevNames;
  // What a module needs before its first window; WinMain calls it.
  void InitModule(HINSTANCE instance, LPSTR commandLine, int showCommand);

 protected:
  DECLARE_MESSAGE_MAP()

 private:
  CWinApp(AFX_MODULE_STATE* state, LPCSTR name);

  int waitCursors_ = 0;
  HCURSOR cursorBefore_;
  BOOL embedded_ = FALSE;
  BOOL automated_ = FALSE;
};

CWinApp* AfxGetApp();   // of the current module state, else the program's
CWnd* AfxGetMainWnd();  // of the calling thread, else the program's

// The box belongs to the active window; its texts, type and help go through the program's object.
int AfxMessageBox(LPCSTR text, UINT type = MB_OK, UINT helpId = 0);
int AfxMessageBox(UINT textId, UINT type = MB_OK, UINT helpId = static_cast<UINT>(-1));

// Runs the program's object. WinMain does nothing else; a program without one gets it.
int AfxWinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand);
// For programs with a main of their own.
BOOL AfxWinInit(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand);
void AfxWinTerm();

inline BOOL AfxOleInit() { return SUCCEEDED(OleInitialize(nullptr)); }
inline void AfxOleTerm(BOOL = FALSE) { OleUninitialize(); }
inline void AfxEnableControlContainer(void* = nullptr) {}  // always there
// The program stays alive for its COM clients.
void AfxOleLockApp();
void AfxOleUnlockApp();
BOOL AfxOleCanExitApp();
void AfxOleSetUserCtrl(BOOL byUser);
void AfxPostQuitMessage(int exitCode);
