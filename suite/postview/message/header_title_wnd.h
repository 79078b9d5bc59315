// The column with the names of a header's rows. While the address book shows, those of the
// recipients are buttons that add its selected persons.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/postview/message/header_rows.h"

class CMailHeaderTitleWnd : public CWnd {
 public:
  static constexpr UINT id = 7019;
  static constexpr UINT toButtonID = 7021, ccButtonID = 7022, bccButtonID = 7023;

  // The fonts must live as long as the column.
  void Configure(const CRowPositions& positions, BOOL buttonsAllowed, CFont& font, CFont& boldFont);
  bool Create(CWnd* parent);

  int GetWidth() const { return m_nLabelWidth + 13; }
  void SetPositions(const CRowPositions& positions);
  void ShowButtons(BOOL show);

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* context) override;
  HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type) override;
  void OnTo() { GetParent()->PostMessage(WM_ADD_SELECTED_TO); }
  void OnCc() { GetParent()->PostMessage(WM_ADD_SELECTED_CC); }
  void OnBcc() { GetParent()->PostMessage(WM_ADD_SELECTED_BCC); }
  DECLARE_MESSAGE_MAP()

 private:
  struct TButton {
    EHeaderRow m_eRow;
    UINT m_nID;
    CButton* m_pButton;
  };
  std::array<TButton, 3> GetButtons();
  void PlaceButtons();

  CRowPositions m_positions{};
  BOOL m_bButtonsAllowed = FALSE;
  BOOL m_bButtonsShown = FALSE;
  CFont* m_pFont = nullptr;
  CFont* m_pBoldFont = nullptr;
  int m_nLabelWidth = 0;
  int m_nLineHeight = 0;
  CButton m_to;
  CButton m_cc;
  CButton m_bcc;
};
