// What a rule does with a message.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

class CMailEngine;

enum EFilterAction : DWORD {
  filterNothing = 0,
  filterMove = 1,
  filterCopy = 2,
  filterDelete = 3,  // for good
  filterForward = 4,
  filterReply = 5,
};

class EXPORTED CFilterAction {
 public:
  CFilterAction() = default;
  CFilterAction(EFilterAction action, DWORD targetFolder, CString text)
      : m_eAction(action), m_dwTargetFolderID(targetFolder), m_strText(text) {}
  CFilterAction(const CFilterAction&) = default;
  CFilterAction& operator=(const CFilterAction&) = default;
  virtual ~CFilterAction() = default;

  int Load(HANDLE file);
  [[nodiscard]] int Save(HANDLE file) const;

  EFilterAction GetAction() const { return m_eAction; }
  void SetAction(EFilterAction action) { m_eAction = action; }
  DWORD GetTargetFolderID() const { return m_dwTargetFolderID; }
  void SetTargetFolderID(DWORD folder) { m_dwTargetFolderID = folder; }
  // The addresses to forward to, or the path of the file with the text of the reply.
  CString GetText() const { return m_strText; }
  void SetText(CString text) { m_strText = text; }

  // `newFolder` becomes the folder where the message lies then; 0xFFFFFFFF: nowhere.
  void Do(DWORD folder, DWORD message, CMailEngine& engine, DWORD& newFolder) const;

 private:
  EFilterAction m_eAction = filterNothing;
  DWORD m_dwTargetFolderID = 0;
  CString m_strText;
};
