// An edit control that takes its characters by a mask: "#" is a digit, "?" a letter, "A" either of
// them, "&" any character; everything else stands as it is, also what follows a backslash. Its data
// is what was entered, without what the mask adds.
#pragma once

#include "platform/windows/framework/framework.h"

class SECMaskEdit : public CEdit {
  DECLARE_DYNAMIC(SECMaskEdit)
 public:
  SECMaskEdit() = default;

  virtual BOOL SetMask(LPCSTR mask);
  virtual char GetPromptChar() const { return m_prompt; }
  // Puts characters into the mask's places from `start` to `end` on (0, 0: all places). FALSE when
  // a character doesn't fit; it is left out.
  virtual BOOL SetData(const CString& data, int start = 0, int end = 0, BOOL update = TRUE);
  virtual CString GetData() const;         // without gaps at the end
  virtual CString GetDisplayText() const;  // literals, data and prompts
  virtual void UpdateDisplay();
  virtual BOOL AttachEdit(int id, CWnd* parent);
  BOOL IsComplete() const;

 protected:
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  void OnSetFocus(CWnd* before) override;
  LRESULT OnPaste(WPARAM, LPARAM);
  LRESULT OnCut(WPARAM, LPARAM);
  LRESULT OnClear(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

  struct Place {
    char kind;  // 0: a literal
    char literal;
    char data;  // 0: nothing entered
  };
  CString m_mask;
  char m_prompt = ' ';
  std::vector<Place> places_;
  CString previousDisplay_;

 private:
  static bool Fits(char kind, char character);
  int NextPlace(int from) const;  // behind the last: the number of places
  bool EraseSelection();
  void Enter(const CString& text);
  void ShowAt(int caret);
};

// Text in the edit and in `value`; `data` gets what was entered.
void DDX_MaskEdit(CDataExchange* exchange, SECMaskEdit& control, CString& value, CString& data);
