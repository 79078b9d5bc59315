#include "suite/postcore/store/notification_wnds.h"

#include <algorithm>

#include "platform/windows/framework/framework.h"

void CNotificationWnds::Add(CWnd* window, DWORD key) {
  const CSingleLock lock(&m_lock, TRUE);
  const TEntry entry{window, key};
  if (std::ranges::find(m_entries, entry) == m_entries.end()) m_entries.push_back(entry);
}

void CNotificationWnds::Remove(CWnd* window, DWORD key) {
  const CSingleLock lock(&m_lock, TRUE);
  std::erase(m_entries, TEntry{window, key});
}

void CNotificationWnds::RemoveAll() {
  const CSingleLock lock(&m_lock, TRUE);
  m_entries.clear();
}

std::vector<HWND> CNotificationWnds::Get(DWORD key) const {
  const CSingleLock lock(&m_lock, TRUE);
  std::vector<HWND> windows;
  for (const TEntry& entry : m_entries) {
    const HWND window = entry.m_dwKey == key ? entry.m_pWnd->GetSafeHwnd() : HWND{};
    if (IsWindow(window)) windows.push_back(window);
  }
  return windows;
}
