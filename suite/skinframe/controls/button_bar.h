// A row of buttons that closes the gaps of hidden ones.
#pragma once

#include "platform/windows/framework/framework.h"

// Lines up buttons of a dialog inside the place of one of its controls. The buttons stay the
// dialog's.
class EXPORTED CEButtonBar : public CWnd {
 public:
  enum Style : UINT {
    alignLeft = 0x1,     // else right
    alignTop = 0x10,     // else bottom
    vertical = 0x100,    // else horizontal
    scrollable = 0x1000  // buttons may lie outside
  };

  BOOL IsHorizontal() const { return !(m_nStyle & vertical); }
  BOOL IsRightAlign() const { return !(m_nStyle & alignLeft); }
  BOOL IsBottomAlign() const { return !(m_nStyle & alignTop); }
  BOOL IsScrollable() const { return (m_nStyle & scrollable) != 0; }

  void Init(CWnd* parent, UINT placeholderId, UINT style);
  // These give E_FAIL when there is no such button; with `arrange` what ArrangeButtons gives.
  LONG AddButton(UINT buttonId, BOOL arrange);
  LONG RemoveButton(UINT buttonId, BOOL arrange);
  LONG ArrangeButtons();  // E_FAIL when there isn't room for all

 private:
  int GetBaseLine() const;
  bool HasRoomFor(const CRect& place, bool fromEnd) const;

  CWnd* m_pParent = nullptr;
  UINT m_nPlaceholderID = 0;
  CRect m_rcArea{0, 0, 0, 0};
  UINT m_nStyle = 0;
  CDWordArray m_buttons;
};
