/*
 * Shows message boxes with texts from the resources: a warning about a full disk, a yes-or-no
 * question and a note about sent mail. The note can be switched off by its check box, and that
 * answer is kept in the mail settings of the profile.
 */
#include "suite/postcore/person_questions.h"

#include "suite/postcore/resource.h"
#include "suite/postprefs/mail.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/skinframe/frames/base_doc_template.h"

namespace {

constexpr char caption[] = "Quorvanta 5.0";

int Show(const CString& text, UINT type, const char* checkText = nullptr) {
  return EMessageBox(static_cast<CWnd*>(nullptr), text, caption, type, checkText);
}

}  // namespace

// The division drops the rest: 3.5 MB need 10 + 3 * 2 = 16 megabytes, and less than one needs 10.
BOOL WarnWhenLowOnDiskSpace(DWORD messageSize) {
  // It lies in a temporary file while the store takes it.
  const DWORD neededMegabytes = 10 + messageSize / (1024 * 1024) * 2;
  if (!CBaseMultiDocTemplate::IsLowOnDiskSpace(neededMegabytes)) return FALSE;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_LOW_DISK_SPACE)), neededMegabytes);
  Show(text, MB_ICONEXCLAMATION | MB_OK);
  return TRUE;
}

BOOL AskPerson(UINT textID) {
  return Show(CString(MAKEINTRESOURCE(textID)), MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void ConfirmDelivery(const CString& profile) {
  CMail settings;
  settings.Load(profile);
  if (settings.GetDontConfirmDelivery()) return;
  const int answer = Show(CString(MAKEINTRESOURCE(IDS_MAIL_SENT)), MB_ICONINFORMATION | MB_OK,
                          CString(MAKEINTRESOURCE(IDS_DONT_SHOW_AGAIN)));
  // The tick comes as a bit beside the button's value, so it is tested with a mask.
  if (!(answer & messageBoxChecked)) return;
  settings.SetDontConfirmDelivery(TRUE);
  settings.Save();
}
