// Notices what other programs change in the favourites.
#pragma once

#include <atomic>
#include <memory>

#include "platform/windows/framework/framework.h"

// Follows a folder and all below it on a thread of its own. After a change the Favorites menu is
// built anew when it is opened next, and the Favorites pane, if there is one, reads the folder
// again when somebody looks.
class CFavoritesFolderWatcher {
 public:
  CFavoritesFolderWatcher() = default;
  ~CFavoritesFolderWatcher() { Stop(); }
  CFavoritesFolderWatcher(const CFavoritesFolderWatcher&) = delete;
  CFavoritesFolderWatcher& operator=(const CFavoritesFolderWatcher&) = delete;

  void Start(const CString& folder);  // instead of the one before
  void Stop();
  // The pane says so itself, also when it goes (null). It hears of the browser's own changes too.
  static void SetPane(HWND pane) { s_pane = pane; }

 private:
  struct Watch;
  static UINT Follow(void* watch);

  // Shared with the thread, which may outlive a stop that took too long.
  std::shared_ptr<Watch> m_watch;
  std::unique_ptr<CWinThread> m_thread;
  static inline std::atomic<HWND> s_pane;
};
