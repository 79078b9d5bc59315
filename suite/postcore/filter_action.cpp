#include "suite/postcore/filter_action.h"

#include "suite/postcore/filter_fields.h"
#include "suite/postcore/mail_engine.h"

namespace {

struct [[gnu::packed]] TActionFields {
  DWORD m_action;
  DWORD m_targetFolder;
  char m_text[128];
};
static_assert(sizeof(TActionFields) == 136);

}  // namespace

int CFilterAction::Load(HANDLE file) {
  TActionFields fields;
  if (!ReadRecord(file, fields)) return 0;
  m_eAction = static_cast<EFilterAction>(fields.m_action);
  m_dwTargetFolderID = fields.m_targetFolder;
  m_strText = TextOfField(fields.m_text);
  return 1;
}

int CFilterAction::Save(HANDLE file) const {
  TActionFields fields{m_eAction, m_dwTargetFolderID, ""};
  FillField(fields.m_text, m_strText);
  return WriteRecord(file, fields);
}

void CFilterAction::Do(DWORD folder, DWORD message, CMailEngine& engine, DWORD& newFolder) const {
  newFolder = folder;
  CMessageMgr& messages = engine.GetMessageMgr();
  const DWORD outbox = engine.GetMailFolderTree().GetOutboxFolderID();
  DWORD newID = 0;
  switch (m_eAction) {
    case filterMove:
      if (messages.MoveMessage(folder, message, m_dwTargetFolderID, newID))
        newFolder = m_dwTargetFolderID;
      break;
    case filterCopy:
      messages.CopyMessage(folder, message, m_dwTargetFolderID, newID);
      break;
    case filterDelete:
      if (messages.PermanentlyDeleteMessage(folder, message)) newFolder = noFolder;
      break;
    case filterForward:
      messages.CreateAutoForwardInFolder(folder, message, outbox, m_strText, newID);
      break;
    case filterReply:
      messages.CreateAutoReplyInFolder(folder, message, outbox, FALSE, m_strText, newID);
      break;
    case filterNothing:
      break;
  }
}
