// Documents as the shell knows them.
#pragma once

#include "platform/windows/framework/framework.h"

// The base of every component's documents. The shell tells a document what happens to the program
// and asks it before it leaves, hangs up or changes the profile; here every question is answered
// with yes and every event is ignored. Its template makes it, and it goes with its last view.
class EXPORTED CBaseDocument : public CDocument {
  DECLARE_DYNAMIC(CBaseDocument)
 public:
  ~CBaseDocument() override = default;

  void SetTitle(LPCSTR title) override;
  BOOL OnNewDocument() override;
  BOOL OnOpenDocument(LPCSTR path) override;  // reads nothing: the component knows its own files

  virtual BOOL LoadNewSettings() { return TRUE; }
  virtual BOOL PrepareToWorkOffline() { return TRUE; }
  virtual BOOL CanDisconnectFromNetwork() { return TRUE; }
  virtual BOOL CanChangeProfile() { return TRUE; }
  virtual void LoadNewProfile(const char* /*profile*/) {}
  virtual void ConnectionEstablished() {}
  virtual void ConnectionTerminated() {}
  virtual BOOL StopCurrentNetActivity() { return TRUE; }
  virtual BOOL CanExitApplication() { return TRUE; }
  virtual void ConnectionVerified() {}
  virtual void PaletteChanged(UINT /*message*/, HWND /*changer*/, HPALETTE /*palette*/) {}
  virtual void SettingChange(UINT /*flags*/, const char* /*section*/) {}
  virtual CString GetHelpFile();  // with its folder; empty without a help file
  virtual void InitialUpdateFrame(CFrameWnd* frame, BOOL makeVisible);

  CFrameWnd* GetActiveFrame();  // of the first view; null without views
  // The first view of that class or a derived one, also when another module has the class.
  CView* GetView(CRuntimeClass* viewClass);
  CString GetDocumentName() const { return m_strDocumentName; }
  CString GetAppDir() const;  // the folder of the running program
  CString GetHelpDir() const { return GetAppDir(); }

 protected:
  CBaseDocument() = default;
  DECLARE_MESSAGE_MAP()

  CString m_strDocumentName;
  CString m_strHelpFile;

 private:
  void TakeNameFromTemplate();
};
