#include "suite/postview/mailbox/message_loader.h"

#include <algorithm>

#include "platform/messages/messages.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"

static constexpr int countAtOnce = 250;  // for which nobody waits noticeably

BOOL CMessageLoader::Start(HWND window, WPARAM number) {
  if (!ReadSome(countAtOnce)) {
    BringIntoOrder();
    return TRUE;
  }
  GetBackgroundWork().Start([self = shared_from_this(), window, number] {
    self->ReadAll();
    if (!self->m_bCancelled) ::PostMessage(window, WM_LIST_LOADED, number, 0);
  });
  return FALSE;
}

BOOL CMessageLoader::ReadSome(int count) {
  const DWORD behind = m_rows.empty() ? 0 : m_rows.back()->m_dwMessageID;
  return GetMessageMgr().ReadMessages(m_dwFolderID, behind, count, m_rows);
}

void CMessageLoader::ReadAll() {
  while (!m_bCancelled && ReadSome(countAtOnce)) Sleep(1);  // others want the store too
  if (!m_bCancelled) BringIntoOrder();
}

// Of equal ones the latest comes first.
void CMessageLoader::BringIntoOrder() {
  std::ranges::reverse(m_rows);
  m_order.Sort(m_rows);
}

void FreeMessages(CMessageRows rows) {
  if (rows.size() <= countAtOnce) return;  // they go with this call
  const auto shared = std::make_shared<CMessageRows>(std::move(rows));
  GetBackgroundWork().Start([shared] { shared->clear(); });
}
