// May a file be replaced?
#pragma once

#include <optional>

#include "suite/sitedrop/items/file_data.h"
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

// Asks about one file after another, until an answer is for all of them. Where nobody wants to be
// asked, only files that may be older than what they replace are asked about, and those that would
// replace another file than the one that was looked at before.
class COverwriteQuestions {
 public:
  enum Answer { replace, skip, cancel };
  explicit COverwriteQuestions(BOOL asks) : m_bAsks(asks) {}
  Answer Ask(const CFileData& coming, const CFileData& present);
  bool WillAsk(const CFileData& coming, const CFileData& present) const;
  bool IsGivenUp() const { return m_forAll == cancel; }

 private:
  BOOL m_bAsks;
  std::optional<Answer> m_forAll;
};
