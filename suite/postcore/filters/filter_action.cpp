#include "suite/postcore/filters/filter_action.h"

#include "suite/postcore/filters/filter_fields.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/automatic_mail.h"

namespace {

struct [[gnu::packed]] TActionFields {
  DWORD m_action;
  DWORD m_targetFolder;
  char m_text[128];
};
static_assert(sizeof(TActionFields) == 136);

bool mayAnswer(CMessageMgr& messages, DWORD folder, DWORD message) {
  CMessageInfo* found = nullptr;
  if (!messages.GetMessageInfo(folder, message, found)) return false;
  const std::unique_ptr<CMessageInfo> info(found);
  const CString address =
      automaticAnswerAddress(messages.GetMessageHeaders(folder, message), info->m_pFrom);
  return !address.IsEmpty() && noteAutomaticAnswer(address);
}

}  // namespace

int CFilterAction::Load(HANDLE file) {
  TActionFields fields;
  if (!readRecord(file, fields)) return 0;
  m_eAction = static_cast<EFilterAction>(fields.m_action);
  m_dwTargetFolderID = fields.m_targetFolder;
  m_strText = textOfField(fields.m_text);
  return 1;
}

int CFilterAction::Save(HANDLE file) const {
  TActionFields fields{m_eAction, m_dwTargetFolderID, ""};
  fillField(fields.m_text, m_strText);
  return writeRecord(file, fields);
}

void CFilterAction::Do(DWORD folder, DWORD message, CMailEngine& engine, DWORD& newFolder) const {
  newFolder = folder;
  CMessageMgr& messages = engine.GetMessageMgr();
  const CMailFolderTree& folders = engine.GetMailFolderTree();
  const DWORD outbox = folders.GetOutboxFolderID(), target = m_dwTargetFolderID;
  DWORD newID = 0;
  int isDone = 1;
  switch (m_eAction) {
    case filterMove:
      // What comes into a deleted folder would go with it, unseen.
      if (target != folders.GetTrashFolderID() && folders.IsChildOfTrash(target)) break;
      if (messages.MoveMessage(folder, message, target, newID)) newFolder = target;
      break;
    case filterCopy:
      isDone = messages.CopyMessage(folder, message, target, newID);
      break;
    case filterDelete:
      if (messages.PermanentlyDeleteMessage(folder, message)) newFolder = noFolder;
      break;
    case filterForward:
      if (!wasPassedOnBy(messages.GetMessageHeaders(folder, message),
                         engine.GetProfile().GetSTR(CProfile::EmailAddress)))
        isDone = messages.CreateAutoForwardInFolder(folder, message, outbox, m_strText, newID);
      break;
    case filterReply:
      if (mayAnswer(messages, folder, message))
        isDone = messages.CreateAutoReplyInFolder(folder, message, outbox, FALSE, m_strText, newID);
      break;
    case filterNothing:
      break;
  }
  if (!isDone) messages.NoteRuleFailure(messages.GetMessageSubject(folder, message));
}
