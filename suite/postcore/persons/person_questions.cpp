#include "suite/postcore/persons/person_questions.h"

#include <algorithm>
#include <span>

#include "platform/mailstore/smtp.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/transfer/communication_status.h"
#include "suite/postprefs/mail.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/skinframe/frames/base_doc_template.h"

namespace {

constexpr char caption[] = "Quorvanta 5.0";
constexpr std::size_t mostLines = 8;  // of a list in a box

template <class Item>
std::span<const Item> firstOf(const std::vector<Item>& list) {
  return std::span(list).first(std::min(list.size(), mostLines));
}

int show(const CString& text, UINT type, const char* checkText = nullptr) {
  return EMessageBox(static_cast<CWnd*>(nullptr), text, caption, type, checkText);
}

// In one line of a box, whatever a server or a page put into it.
CString shortened(const CString& text) {
  constexpr int longest = 200;
  CString line = cutToSize(text, longest);
  for (int i = 0; i < line.GetLength(); ++i)
    if (static_cast<unsigned char>(line[i]) < ' ') line.SetAt(i, ' ');
  return text.GetLength() > longest ? line + "..." : line;
}

BOOL isUnreached(int error) {
  constexpr int errors[] = {SMTP_NOT_CONNECTED, SMTP_HOST_NOT_FOUND, SMTP_LOOKUP_TIMED_OUT,
                            SMTP_CONNECT_TIMED_OUT};
  return std::ranges::find(errors, error) != std::end(errors);
}

CString reasonFor(const TUnsentMessage& letter) {
  if (letter.m_strRefusal.IsEmpty())
    return CString(MAKEINTRESOURCE(isUnreached(letter.m_nError) ? IDS_SERVER_NOT_REACHED
                                                                : IDS_SENDING_FAILED));
  CString reason;
  reason.Format(CString(MAKEINTRESOURCE(letter.m_bRefusedForGood ? IDS_REFUSED_FOR_GOOD
                                                                 : IDS_REFUSED_FOR_NOW)),
                shortened(letter.m_strRefusal).GetString());
  return reason;
}

}  // namespace

BOOL warnWhenLowOnDiskSpace(DWORD messageSize) {
  // It lies in a temporary file while the store takes it.
  const DWORD neededMegabytes = 10 + messageSize / (1024 * 1024) * 2;
  if (!CBaseMultiDocTemplate::IsLowOnDiskSpace(neededMegabytes)) return FALSE;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_LOW_DISK_SPACE)), neededMegabytes);
  show(text, MB_ICONEXCLAMATION | MB_OK);
  return TRUE;
}

BOOL askPerson(UINT textID) {
  return show(CString(MAKEINTRESOURCE(textID)), MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void tellRuleFailures(const std::vector<CString>& subjects) {
  CString text(MAKEINTRESOURCE(IDS_RULE_FAILED));
  for (const CString& subject : firstOf(subjects)) text += "\r\n\"" + shortened(subject) + "\"";
  if (subjects.size() > mostLines) text += "\r\n...";
  show(text, MB_ICONEXCLAMATION | MB_OK);
}

void tellUnsent(const std::vector<TUnsentMessage>& unsent) {
  CString text(MAKEINTRESOURCE(IDS_MAIL_NOT_SENT));
  for (const TUnsentMessage& letter : firstOf(unsent))
    text += "\r\n\r\n\"" + shortened(letter.m_strSubject) + "\"\r\n" + reasonFor(letter);
  if (unsent.size() > mostLines) text += "\r\n\r\n...";
  show(text, MB_ICONEXCLAMATION | MB_OK);
}

void confirmDelivery(const CString& profile) {
  CMail settings;
  settings.Load(profile);
  if (settings.GetDontConfirmDelivery()) return;
  const int answer = show(CString(MAKEINTRESOURCE(IDS_MAIL_SENT)), MB_ICONINFORMATION | MB_OK,
                          CString(MAKEINTRESOURCE(IDS_DONT_SHOW_AGAIN)));
  if (!(answer & messageBoxChecked)) return;
  settings.SetDontConfirmDelivery(TRUE);
  settings.SaveAnswer();
}
