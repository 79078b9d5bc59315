// The kinds of documents that a component offers.
#pragma once

#include "platform/windows/framework/framework.h"

// A component registers one for each kind of window. The shell finds it by number or by name, opens
// its documents and hands application events to it; it passes them on to each open CBaseDocument.
// The application owns it.
class EXPORTED CBaseMultiDocTemplate : public CMultiDocTemplate {
  DECLARE_DYNAMIC(CBaseMultiDocTemplate)
 public:
  CBaseMultiDocTemplate(UINT resourceId, CRuntimeClass* document, CRuntimeClass* frame,
                        CRuntimeClass* view);
  ~CBaseMultiDocTemplate() override = default;

  static CBaseMultiDocTemplate* GetDocTemplate(UINT resourceId);
  static CBaseMultiDocTemplate* GetDocTemplate(const char* name);  // letter case doesn't count
  static BOOL IsLowOnSystemResources();
  static BOOL IsLowOnDiskSpace(DWORD megabytes);  // on the drive of the running program

  // Asks first when memory or disk space is short; null when the user or the template refuses.
  CDocument* OpenDocumentFile(LPCSTR path, BOOL makeVisible = TRUE) override;
  void InitialUpdateFrame(CFrameWnd* frame, CDocument* document, BOOL makeVisible = TRUE) override;

  virtual BOOL LoadNewSettings() { return TRUE; }
  virtual BOOL PrepareToWorkOffline();
  // The first document that says no ends a question.
  virtual BOOL CanDisconnectFromNetwork();
  virtual BOOL CanChangeProfile();
  virtual void LoadNewProfile(const char* profile);
  virtual void ConnectionEstablished();
  virtual void ConnectionTerminated();
  virtual BOOL CanExitApplication();
  virtual BOOL CanOpenDocument() { return TRUE; }
  virtual void ConnectionVerified();
  virtual void PaletteChanged(UINT message, HWND changer, HPALETTE palette);
  virtual void SettingChange(UINT flags, const char* section);
  virtual BOOL StopCurrentNetActivity();

  UINT GetResourceID() const { return m_nIDResource; }
  const char* GetDocumentTemplateName() const { return m_strName; }
  void SetDocumentTemplateName(const char* name) { m_strName = name; }
  HINSTANCE GetInstanceHandle() const { return m_hInstance; }  // whose resources it uses
  void SetInstanceHandle(HINSTANCE instance) { m_hInstance = instance; }
  BOOL GetOpenMultipleInstance() const { return m_bOpenMultiple; }
  void SetOpenMultipleInstance(BOOL multiple) { m_bOpenMultiple = multiple; }
  // The menu that joins the main menu while one of its windows is active.
  UINT GetMDISpecificMenuResourceID() const { return m_nMDIMenuID; }
  void SetMDISpecificMenuResourceID(UINT id) { m_nMDIMenuID = id; }
  int GetNumberOfDocumentsOpen() const { return static_cast<int>(m_docList.GetCount()); }
  CDocument* GetFirstDocument() const;  // null without documents

 private:
  HINSTANCE m_hInstance;
  BOOL m_bOpenMultiple = FALSE;
  UINT m_nMDIMenuID = 0;
  CString m_strName;
};
