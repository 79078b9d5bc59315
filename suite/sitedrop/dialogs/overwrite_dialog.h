// May a file be replaced?
#pragma once

#include <optional>

#include "suite/skinframe/skinframe.h"

// IDYES, IDNO, IDCANCEL, IDC_YES_TO_ALL or IDC_NO_TO_ALL.
class CPromptOverwriteDlg : public CEDialog {
 public:
  CPromptOverwriteDlg(const CString& question, const char* caption, CWnd* owner = nullptr);

 protected:
  BOOL OnInitDialog() override;
  void OnAnswer(UINT id) { EndDialog(static_cast<int>(id)); }
  DECLARE_MESSAGE_MAP()

 private:
  CString m_strQuestion;
};

// Asks about one file after another, until an answer is for all of them.
class COverwriteQuestions {
 public:
  enum Answer { replace, skip, cancel };
  explicit COverwriteQuestions(BOOL asks) {
    if (!asks) m_forAll = replace;
  }
  Answer Ask(const CString& name);
  bool WillAsk() const { return !m_forAll; }
  bool IsGivenUp() const { return m_forAll == cancel; }

 private:
  std::optional<Answer> m_forAll;
};
