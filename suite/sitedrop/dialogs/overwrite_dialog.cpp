#include "suite/sitedrop/dialogs/overwrite_dialog.h"

#include "suite/sitedrop/resource.h"

BEGIN_MESSAGE_MAP(CPromptOverwriteDlg, CEDialog)
ON_COMMAND_RANGE(IDYES, IDNO, &CPromptOverwriteDlg::OnAnswer)
ON_COMMAND_RANGE(IDC_YES_TO_ALL, IDC_NO_TO_ALL, &CPromptOverwriteDlg::OnAnswer)
END_MESSAGE_MAP()

CPromptOverwriteDlg::CPromptOverwriteDlg(const CString& question, const char* caption, CWnd* owner)
    : CEDialog(IDD_OVERWRITE, owner), m_strQuestion(question) {
  m_strTitle = caption;
}

BOOL CPromptOverwriteDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_OVERWRITE_TEXT, m_strQuestion);
  return TRUE;
}

// "on the site in /site/, 1,234 bytes, 01/05/27 12:30 PM"
static CString placeOf(const CFileData& file) {
  const bool isOnSite = file.m_strPath.Find('\\') < 0;
  const CString folder =
      file.m_strPath.Left(file.m_strPath.GetLength() - file.m_strName.GetLength());
  CString text;
  text.Format("%s in %s, %s bytes, %s", isOnSite ? "on the site" : "on this computer",
              folder.GetString(), file.GetSizeText().GetString(), file.GetTimeText().GetString());
  return text;
}

static bool hasChanged(const CFileData& file, const FileState& before) {
  const bool wasThere = before.size != 0 || before.time != 0;
  return !wasThere || file.m_nSize != before.size ||
         (file.m_nDoubt == 0 && file.m_time.GetTime() != before.time);
}

bool COverwriteQuestions::WillAsk(const CFileData& coming, const CFileData& present) const {
  return !m_forAll && (m_bAsks || coming.m_bPerhapsOlder ||
                       (coming.m_toReplace && hasChanged(present, *coming.m_toReplace)));
}

COverwriteQuestions::Answer COverwriteQuestions::Ask(const CFileData& coming,
                                                     const CFileData& present) {
  if (!WillAsk(coming, present)) return m_forAll.value_or(replace);
  CString question;
  question.Format(CString(MAKEINTRESOURCE(IDS_OVERWRITE)), present.m_strName.GetString());
  question += "\n\nThe file that is there: " + placeOf(present) +
              "\nThe file to replace it: " + placeOf(coming);
  if (coming.m_bPerhapsOlder)
    question += "\n\nThe site's time zone isn't known, so the other one may be newer.";
  switch (CPromptOverwriteDlg(question, "Warning").DoModal()) {
    case IDYES:
      return replace;
    case IDNO:
      return skip;
    case IDC_YES_TO_ALL:
      return m_forAll.emplace(replace);
    case IDC_NO_TO_ALL:
      return m_forAll.emplace(skip);
    default:
      return m_forAll.emplace(cancel);
  }
}
