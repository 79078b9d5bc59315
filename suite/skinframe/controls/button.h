// Push buttons, check boxes and radio buttons in the theme's look.
#pragma once

#include "platform/windows/framework/framework.h"

class CskinframeData;

// Takes over a button of a dialog and draws it itself, also while the mouse is above it. Skinned
// dialogs and pages make these for all their buttons and own them.
class EXPORTED CEButton : public CButton {
  DECLARE_DYNAMIC(CEButton)
 public:
  enum Kind { pushButton = 0, checkBox = 2, radioButton = 4 };

  CEButton() = default;
  ~CEButton() override = default;

  static CskinframeData* GetskinframeData();  // the program's theme
  static bool CanSkin(DWORD style);           // whether Init knows how to draw such a button

  // A check box or a radio button, whose style no longer tells it.
  bool IsChoice() const { return m_nKind != pushButton; }

  void DrawItem(LPDRAWITEMSTRUCT item) override;
  virtual void Init(CWnd* parent, UINT id, const char* name);
  virtual void SetImage(int index);  // a picture of the theme; shown with the next painting
  virtual void SetImage(const char* name, UINT flags);

 protected:
  void PreSubclassWindow() override;
  BOOL PreTranslateMessage(MSG* message) override;
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnCaptureChanged(CWnd* window) override;
  void OnKeyDown(UINT key, UINT repeats, UINT flags) override;
  void OnSetFocus(CWnd* before) override;
  void OnKillFocus(CWnd* next) override;
  UINT OnGetDlgCode() override;
  LRESULT OnGetCheck(WPARAM wParam, LPARAM lParam);
  LRESULT OnSetCheck(WPARAM state, LPARAM lParam);

  UINT m_nID = 0;
  CWnd* m_pParent = nullptr;
  int m_nImage = 0;
  CString m_strCaption;
  BOOL m_bHovered = FALSE;
  BOOL m_bDown = FALSE;  // pressed, or checked
  int m_nKind = pushButton;

  DECLARE_MESSAGE_MAP()

 private:
  int GetImageState(UINT itemState) const;  // which cell of the picture
  bool IsDefault() const;                   // pressed by the Enter key
  void RedrawDefault() const;
  void SetHovered(BOOL hovered);
  void SetChecked(BOOL checked);
  void UncheckGroup();
  bool MoveChoice(WPARAM key);

  bool m_bPressedHere = false;  // the mouse button went down on it
};
