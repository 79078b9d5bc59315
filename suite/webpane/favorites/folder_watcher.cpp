#include "suite/webpane/favorites/folder_watcher.h"

#include "platform/classlib/events.h"
#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/frame/favorites_popup.h"

struct CFavoritesFolderWatcher::Watch {
  CString folder;
  CEvent stop{FALSE, TRUE};
};

void CFavoritesFolderWatcher::Start(const CString& folder) {
  Stop();
  m_watch = std::make_shared<Watch>();
  m_watch->folder = folder;
  auto* const threads = new std::shared_ptr<Watch>(m_watch);  // the thread deletes it
  m_thread.reset(AfxBeginThread(&Follow, threads, THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED));
  if (!m_thread) {
    delete threads;
    return;
  }
  m_thread->m_bAutoDelete = FALSE;
  m_thread->ResumeThread();
}

void CFavoritesFolderWatcher::Stop() {
  if (!m_watch) return;
  m_watch->stop.SetEvent();
  constexpr DWORD patience = 60'000;
  if (m_thread) WaitForSingleObject(m_thread->m_hThread, patience);
  m_thread.reset();
  m_watch.reset();
}

UINT CFavoritesFolderWatcher::Follow(void* given) {
  const std::unique_ptr<std::shared_ptr<Watch>> threads(
      static_cast<std::shared_ptr<Watch>*>(given));
  Watch& watch = **threads;
  const HANDLE changes = FindFirstChangeNotification(
      watch.folder, TRUE, FILE_NOTIFY_CHANGE_FILE_NAME | FILE_NOTIFY_CHANGE_DIR_NAME);
  if (changes == INVALID_HANDLE_VALUE) return 0;
  const HANDLE events[] = {changes, watch.stop};
  while (WaitForMultipleObjects(2, events, FALSE, INFINITE) == WAIT_OBJECT_0) {
    CFavoritesPopup::RebuildNextTime();
    if (const HWND pane = s_pane) PostMessage(pane, WM_FAVORITES_RELOAD, 0, 0);
    if (!FindNextChangeNotification(changes)) break;
  }
  FindCloseChangeNotification(changes);
  return 0;
}
