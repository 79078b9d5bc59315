// What all windows of the browser share.
#pragma once

#include "suite/webpane/favorites/folder_watcher.h"
#include "suite/webpane/system/system_settings.h"
#include "suite/webprefs/browser.h"

// The settings of the profile at work, the shell's side bar, and what runs while the shell does.
// There is one, as long as the module is loaded. Other programs load the module just to tell it of
// new settings; then nothing of the shell is there.
class CBrowserComponent {
 public:
  CBrowserComponent(const CBrowserComponent&) = delete;
  CBrowserComponent& operator=(const CBrowserComponent&) = delete;
  static CBrowserComponent& Get();

  void LoadSettings(const char* profile);
  void ApplyTextSize() const;  // to all pages of the program, letters too
  // Points the user's folders and the watcher at the profile; without a profile nothing happens.
  void UseProfileFolders();
  void LeaveProfileFolders();  // any number of times

  CBrowser m_settings;
  BOOL m_bOutriderDisabled = FALSE;
  HWND m_hSideBar;  // as the shell gave it last; its window may be gone
  CFavoritesFolderWatcher m_watcher;

 private:
  CBrowserComponent() = default;

  CSystemBrowserSettings m_systemSettings;
};

inline CBrowser& BrowserSettings() { return CBrowserComponent::Get().m_settings; }
