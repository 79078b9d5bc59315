/*
 * Puts a yes/no question with a checkbox and returns TRUE for yes, or TRUE without showing
 * anything once the profile's setting is on.
 */
#include "suite/postview/dialogs/junk_question.h"

#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

BOOL confirmJunk(CWnd* owner, UINT question) {
  CMail& settings = GetMailProfile();
  settings.Load();
  if (settings.GetDontWarnConfirmJunk()) return TRUE;
  const int answer =
      AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION, IDS_DONT_SHOW_AGAIN);
  if (answer & messageBoxChecked) {
    settings.SetDontWarnConfirmJunk(TRUE);
    settings.SaveAnswer();
  }
  return (answer & ~messageBoxChecked) == IDYES;
}
