// Reads a folder's messages for a list, in their order, without holding up the windows. It can
// bring them into another order as well.
#pragma once

#include <atomic>
#include <memory>
#include <unordered_map>

#include "suite/postview/mailbox/message_order.h"

// To the list: wParam is the loader's number. Its messages can be taken now.
inline constexpr UINT WM_LIST_LOADED = 13574;

using CMessageRecords = std::unordered_map<DWORD, CMessageInfo*>;  // by message

// Shared by the list and the thread that works.
class CMessageLoader : public std::enable_shared_from_this<CMessageLoader> {
 public:
  CMessageLoader(DWORD folder, const TMessageOrder& order) : m_dwFolderID(folder), m_order(order) {}
  // Only sorts.
  CMessageLoader(const CMessageRows& rows, const TMessageOrder& order)
      : m_bSorting(TRUE), m_order(order), m_rows(rows) {}

  bool IsSorting() const { return m_bSorting; }
  const TMessageOrder& GetOrder() const { return m_order; }

  // What is soon done is done at once: true. Else the window is told when the rest is done.
  bool Start(HWND window, WPARAM number);
  void Cancel() { m_bCancelled = true; }
  CMessageRows TakeRows() { return std::move(m_rows); }
  CMessageRecords TakeRecords() { return std::move(m_records); }  // of those that were read

 private:
  bool DoFirstPart();
  bool ReadSome(int count);  // True: there may be more
  void ReadAll();
  void BringIntoOrder();

  const DWORD m_dwFolderID = 0xFFFFFFFF;
  const BOOL m_bSorting = FALSE;
  const TMessageOrder m_order;
  std::atomic<bool> m_bCancelled = false;
  CMessageRows m_rows;
  CMessageRecords m_records;
};

// Deleting a hundred thousand of them takes its time too.
void freeMessages(CMessageRows rows, CMessageRecords records);
