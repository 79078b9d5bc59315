// Opens windows for messages, one for each, and knows which are open.
#pragma once

#include "suite/postcore/store/message_info.h"

class CMailMessageFrame;
class CMailReadFrame;
class CMailWriteFrame;

enum EMailAnswer { answerToSender, answerToAll, answerForward };

class CMailMessageFrameMgr {
 public:
  CMailMessageFrameMgr() = default;
  virtual ~CMailMessageFrameMgr() = default;
  CMailMessageFrameMgr(const CMailMessageFrameMgr&) = delete;
  CMailMessageFrameMgr& operator=(const CMailMessageFrameMgr&) = delete;

  CMailMessageFrame* FindFrame(DWORD folder, DWORD message) const;  // null: it isn't open
  bool IsMessageOpen(DWORD folder, DWORD message) const { return FindFrame(folder, message) != 0; }
  bool HasFrames() const { return !m_lstFrames.IsEmpty(); }

  // The window that shows the message already, or a new one; null when none could be opened.
  CMailMessageFrame* OpenReadFrame(const CMessageInfo& message);
  // `temporary`: the draft was made for this window and goes with it unless it is saved or sent.
  bool OpenComposeFrame(DWORD folder, DWORD message, BOOL temporary, BOOL focusHeader);
  // A letter that answers the message or passes it on. False: there is none, and the person knows.
  bool OpenAnswer(DWORD folder, DWORD message, EMailAnswer kind);
  // Addresses are separated by semicolons. Null: no window, and perhaps an empty draft more.
  CMailWriteFrame* NewMessage(CString to, CString cc, CString subject, CString text, CString html);
  bool OpenMailto(const char* url);

  // A frame leaves the list when it closes.
  void RemoveFrame(CMailMessageFrame* frame);
  // False at the first one that the person wants to keep.
  bool CanCloseAllFrames();
  // What is being written. False: some of it can't be saved and stays open.
  bool CloseLettersAsDrafts();
  bool CloseMessageFrame(DWORD folder, DWORD message);
  void KeepLetters();  // that are being written, without asking
  // Another mailbox is open: those that stayed belong to it now.
  void EnterProfile();

 private:
  std::vector<CMailMessageFrame*> GetFrames() const;

  CList<CMailMessageFrame*, CMailMessageFrame*> m_lstFrames{10};  // in the order of opening
};
