// Browser windows as documents of the shell.
#pragma once

#include "suite/skinframe/skinframe.h"
#include "suite/webprefs/browser.h"

class CBrowserView;

// One browser window. It holds nothing but the address that it was opened with, as its path, and
// passes on to its view and frame what the shell tells it.
class CBrowserDocument : public CBaseDocument {
  DECLARE_DYNCREATE(CBrowserDocument)
 public:
  CBrowserView* GetBrowserView();  // null while there is none
  bool Navigate(const char* address);
  void ApplySettings(const CBrowser& settings);  // before they replace the ones before
  void UpdateTitle(const CString& pageTitle);

  void SetTitle(LPCSTR) override {}  // only pages do
  void SetPathName(LPCSTR path, BOOL addToRecentFiles = TRUE) override;
  BOOL OnNewDocument() override;
  BOOL OnOpenDocument(LPCSTR path) override;
  BOOL SaveModified() override;
  void OnCloseDocument() override;

  void LoadNewProfile(const char* profile) override;
  void ConnectionEstablished() override;
  void ConnectionTerminated() override { StopCurrentNetActivity(); }
  BOOL StopCurrentNetActivity() override;
  void PaletteChanged(UINT message, HWND changer, HPALETTE palette) override;
  void SettingChange(UINT flags, const char* section) override;

 protected:
  CBrowserDocument();

 private:
  void BeginTitle();
};

class CBrowserDocTemplate : public CBaseMultiDocTemplate {
  DECLARE_DYNAMIC(CBrowserDocTemplate)
 public:
  CBrowserDocTemplate();
  // Null when the shell isn't there.
  static CBrowserDocTemplate* Get();

  BOOL CanOpenDocument() override;  // not when the profile restricts browsing
  void LoadNewProfile(const char* profile) override;
  void ApplySettings(const CBrowser& settings);

  // Opens it without asking whether there is room.
  CDocument* OpenPlainly(const char* path) { return CMultiDocTemplate::OpenDocumentFile(path); }
};
