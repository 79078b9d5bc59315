// The window behind all of the suite's message boxes.
#pragma once

#include <array>

#include "suite/skinframe/dialogs/dialog.h"
#include "suite/skinframe/dialogs/message_box.h"

// Arranges text, icon, check box and up to four buttons, and ends with the number of the pressed
// button's control.
class CEMessageBox : public CEDialog {
 public:
  explicit CEMessageBox(const EMSGBOXEXPARAMS& parameters);

  // What the caller is told for the dialog's own result.
  int GetAnswer(INT_PTR result) const;

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL PreTranslateMessage(MSG* message) override;
  void OnCancel() override;
  BOOL OnHelpInfo(HELPINFO* info) override;

 private:
  static constexpr int maxButtons = 4;

  void OnTopic();
  void SetButtons(UINT type, const char* labels);
  void ShowButtons();
  void ShowIcon();
  int DefaultButton() const;
  void Arrange();
  CSize PlaceText();
  CSize MeasureText(int width);
  int TitleWidth();
  void WidenButtons();
  CRect PlaceOf(int id);
  void Press(int result);
  static int ControlOf(int button);

  CStatic m_icon;
  BOOL m_bChecked;
  CString m_strText;
  CString m_strCaption;
  CString m_strCheck;
  CStringArray m_labels;
  DWORD m_dwTopic;
  UINT m_nType;
  HICON m_hIcon;
  int m_nButtons = 0;
  std::array<int, maxButtons> m_results{};  // of the buttons, 0 beyond those of the type

  DECLARE_MESSAGE_MAP()
};
