/*
 * Gets a folder's messages portion by portion, or sorts rows it was given. Start handles a first
 * portion itself; if that isn't all, a background task goes on with the same rows and posts the
 * loader's number at the end. The task holds the loader by a shared pointer, so one must own it
 * before Start. The rows are free to take once Start has returned true or the message has come.
 */
#include "suite/postview/mailbox/message_loader.h"

#include <algorithm>

#include "platform/messages/messages.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"

// For which nobody waits noticeably
static constexpr int countAtOnce = 250;
static constexpr int countBetweenOthers = 100;  // who want the store too
static constexpr std::size_t sortedAtOnce = 5000;

bool CMessageLoader::Start(HWND window, WPARAM number) {
  if (DoFirstPart()) return true;
  getBackgroundWork().Start([self = shared_from_this(), window, number] {
    if (self->m_bSorting)
      self->m_order.Sort(self->m_rows);
    else
      self->ReadAll();
    // A cancelled loader posts nothing. A sort that already runs isn't broken off; it just ends
    // silently.
    if (!self->m_bCancelled) ::PostMessage(window, WM_LIST_LOADED, number, 0);
  });
  return false;
}

// TRUE: that was all.
bool CMessageLoader::DoFirstPart() {
  if (m_bSorting) {
    if (m_rows.size() > sortedAtOnce) return false;
    m_order.Sort(m_rows);
    return true;
  }
  if (ReadSome(countAtOnce)) return false;
  BringIntoOrder();
  return true;
}

bool CMessageLoader::ReadSome(int count) {
  // Each portion begins behind the last row's ID, so the rows must keep the order of reading until
  // all are there.
  const DWORD behind = m_rows.empty() ? 0 : m_rows.back()->m_dwMessageID;
  std::vector<std::unique_ptr<CMessageInfo>> messages;
  const bool isMore = GetMessageMgr().ReadMessages(m_dwFolderID, behind, count, messages);
  for (auto& message : messages) m_rows.push_back(std::move(message));
  return isMore;
}

void CMessageLoader::ReadAll() {
  while (!m_bCancelled && ReadSome(countBetweenOthers)) Sleep(1);
  if (!m_bCancelled) BringIntoOrder();
}

// Of equal ones the latest comes first.
void CMessageLoader::BringIntoOrder() {
  // The sort is stable, so turning the rows round first puts the later read of two equal ones
  // above.
  std::ranges::reverse(m_rows);
  m_order.Sort(m_rows);
  m_records.reserve(m_rows.size());
  // The records are bare pointers into messages that the rows own.
  for (const auto& row : m_rows) m_records[row->m_dwMessageID] = row.get();
}

void freeMessages(CMessageRows rows, CMessageRecords records) {
  if (rows.size() <= countAtOnce) return;  // they go with this call
  getBackgroundWork().Start(
      [shared = std::make_shared<std::pair<CMessageRows, CMessageRecords>>(
           std::move(rows), std::move(records))]() mutable { shared = nullptr; });
}
