// Dragging selected text within a field of a message, or from one to another. It never leaves the
// program.
#pragma once

#include "platform/windows/framework/framework.h"

// What becomes of the text is each field's own matter.
class CTextDragField {
 public:
  virtual CString GetDraggedText() const = 0;  // the selection
  virtual BOOL CanTakeText() const = 0;
  virtual void TakeText(const CString& text, int place) = 0;
  virtual void GiveText(CHARRANGE range) = 0;  // it stands elsewhere now
  virtual void MoveText(CHARRANGE range, int place) = 0;

 protected:
  ~CTextDragField() = default;
};

class CTextDrag : public COleDropTarget {
 public:
  CTextDrag(CRichEditCtrl& window, CTextDragField& field) : m_window(window), m_field(field) {}

  // When the left button goes down. False: not on selected text.
  bool Press(CPoint point);

 protected:
  DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override {
    return OnDragOver(window, data, keys, point);
  }
  DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
  BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;

 private:
  bool IsFromHere(int place) const { return m_range.cpMin <= place && place <= m_range.cpMax; }

  CRichEditCtrl& m_window;
  CTextDragField& m_field;
  CHARRANGE m_range = nothing;  // what is dragged from here
  static constexpr CHARRANGE nothing{-1, -1};
};
