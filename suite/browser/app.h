// The shell as a program: one for each user, which hosts the document components.
#pragma once

#include "suite/browser/command_line.h"
#include "suite/browser/document_components.h"
#include "suite/browser/owner_window.h"

class CBaseMultiDocTemplate;
class CMainFrame;

class CBrambleApp : public CWinApp {
 public:
  CBrambleApp();
  ~CBrambleApp() override;

  BOOL InitInstance() override;
  int ExitInstance() override;
  // What another program asks a running shell to open.
  BOOL OnDDECommand(LPSTR command) override;
  virtual LRESULT OnRunCommand(const CString& commandLine);

  const CDocumentComponents& GetComponents() const { return m_components; }
  CMainFrame* GetFrame() const;
  bool IsStarted() const { return m_bStarted; }
  // Opens a document, or shows the one that is open where there can be only one.
  void OpenTemplate(CBaseMultiDocTemplate& kind);
  bool OpenTemplate(const TemplateWish& wish);  // False: there is none
  // The program that signs on, unless it is there already.
  static bool StartSignOn(const CString& arguments);

  static constexpr UINT browserTemplate = 550;
  static constexpr char browserKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser";

 private:
  // The parts of the start; false ends the program.
  bool MayStart(const CCmdLineInfo& info);
  bool InitLibraries();
  bool CreateFrame();
  bool TakePlace();  // False: another one was started at once, and opens the document
  bool HandOver();   // to the shell that runs already; false: it runs no more
  bool SignOnComesFirst();
  void ShowSplash();
  void OpenFirstDocument(const CCmdLineInfo& info);
  void OpenArgument(const CString& argument);
  void OpenBrowser(LPCSTR address);
  void BringToFront();

  HANDLE m_hInstanceMutex;  // from the start to the end of the shell
  HANDLE m_hCleanUpMutex;   // from the end of the start until the program is gone
  CString m_strCommandLine;
  CDocumentComponents m_components;
  std::unique_ptr<CInvisibleWnd> m_pOwner;
  CString m_strSplashFile;
  HWND m_hSplash;
  BOOL m_bStarted = FALSE;
};

CBrambleApp& shellApp();
