// Who carries out what the message list asks for. The mailbox window does.
#pragma once

#include "suite/postcore/messages/message_mgr.h"

class CMessageListViewOperationHandler {
 public:
  virtual ~CMessageListViewOperationHandler() = default;
  virtual void OnJunkMessages(DWORD folder, const CMessageIDs& messages) = 0;
  virtual void OnUnjunkMessages(DWORD folder, DWORD target, const CMessageIDs& messages) = 0;
  virtual void OnMarkMessages(DWORD folder, const CMessageIDs& messages, BOOL unread) = 0;
  virtual void OnDeleteMessages(DWORD folder, const CMessageIDs& messages) = 0;
  virtual void OnMoveMessages(DWORD folder, const CMessageIDs& messages, DWORD target) = 0;
  virtual void OnCopyMessages(DWORD folder, const CMessageIDs& messages, DWORD target) = 0;
  // TRUE: the preview had more to show.
  virtual BOOL OnSpaceForward() = 0;
  virtual BOOL OnSpaceBackward() = 0;
};
