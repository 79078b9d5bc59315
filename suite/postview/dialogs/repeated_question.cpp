/*
 * Asks a yes/no question that a checkbox can silence for later. Two member pointers to CMail
 * choose which setting is read and written, so one routine serves several questions.
 */
#include "suite/postview/dialogs/repeated_question.h"

#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

bool confirmRepeated(CWnd* owner, const CString& question, BOOL (CMail::*isSettled)() const,
                     void (CMail::*settle)(BOOL)) {
  CMail& settings = GetMailProfile();
  settings.Load();
  if ((settings.*isSettled)()) return true;
  const int answer = AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION,
                                   CString(MAKEINTRESOURCE(IDS_DONT_SHOW_AGAIN)));
  // After a no it would be done unasked the next time.
  if (answer == (IDYES | messageBoxChecked)) {
    (settings.*settle)(TRUE);
    settings.SaveAnswer();
  }
  // The checkbox adds its own bit to the answer, so it is masked off before the comparison with
  // IDYES.
  return (answer & ~messageBoxChecked) == IDYES;
}

bool confirmJunk(CWnd* owner, UINT question) {
  return confirmRepeated(owner, CString(MAKEINTRESOURCE(question)), &CMail::GetDontWarnConfirmJunk,
                         &CMail::SetDontWarnConfirmJunk);
}
