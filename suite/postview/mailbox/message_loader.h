// Reads a folder's messages for a list, in their order, without holding up the windows.
#pragma once

#include <atomic>
#include <memory>

#include "suite/postview/mailbox/message_order.h"

// To the list: wParam is the loader's number. Its messages can be taken now.
inline constexpr UINT WM_LIST_LOADED = 13574;

// Shared by the list and the thread that reads.
class CMessageLoader : public std::enable_shared_from_this<CMessageLoader> {
 public:
  CMessageLoader(DWORD folder, const TMessageOrder& order) : m_dwFolderID(folder), m_order(order) {}

  // A small folder is read at once: TRUE. Else the window is told when the rest is there.
  BOOL Start(HWND window, WPARAM number);
  void Cancel() { m_bCancelled = true; }
  CMessageRows Take() { return std::move(m_rows); }

 private:
  BOOL ReadSome(int count);  // TRUE: there may be more
  void ReadAll();
  void BringIntoOrder();

  const DWORD m_dwFolderID;
  const TMessageOrder m_order;
  std::atomic<bool> m_bCancelled = false;
  CMessageRows m_rows;
};

// Deleting a hundred thousand of them takes its time too.
void FreeMessages(CMessageRows rows);
