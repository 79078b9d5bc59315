// Dragging folders and messages from one mail window to another. What is dragged never leaves the
// program.
#pragma once

#include <memory>

#include "suite/postcore/messages/message_mgr.h"
#include "suite/skinframe/skinframe.h"

struct TDraggedMail {
  enum Kind { nothing, folder, messages } m_eKind = nothing;
  DWORD m_dwFolderID = 0xFFFFFFFF;  // itself, or where the messages are
  std::shared_ptr<const CMessageIDs> m_pMessages;
};

// Until the mouse button is released. What becomes of the mail is the target's doing.
DROPEFFECT dragMail(const TDraggedMail& mail);

// A window that mail can be dropped on derives from it and registers itself when it is made.
class CMailDropTarget {
 public:
  CMailDropTarget();
  virtual ~CMailDropTarget();
  CMailDropTarget(const CMailDropTarget&) = delete;
  CMailDropTarget& operator=(const CMailDropTarget&) = delete;

 protected:
  bool RegisterDropTarget(CWnd* window);
  void RevokeDropTarget();

  // Whether the mail may be dropped here; with Ctrl it is copied, else moved.
  virtual BOOL CanDrop(const TDraggedMail& mail, BOOL copy, CPoint point) = 0;
  virtual void Drop(const TDraggedMail& mail, BOOL copy, CPoint point) = 0;
  virtual void DragLeft() {}

 private:
  class CAdapter;
  std::unique_ptr<CAdapter> m_pAdapter;
};
