/*
 * Builds the texts of the mail engine's message boxes and shows them. For unsent letters it looks
 * up advice in an ordered table by error number and server reply, puts the reply and the refused
 * recipients before it, and groups neighbouring letters with the same reason. Foreign text is cut
 * and freed of control characters, and lists are limited, so that a box keeps a readable size. The
 * note about sent mail depends on a setting of the profile, which its check box changes.
 */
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

// Only a view into the vector, which has to live as long as the result is used.
template <class Item>
std::span<const Item> firstOf(const std::vector<Item>& list) {
  return std::span(list).first(std::min(list.size(), mostLines));
}

int show(const CString& text, UINT type, const char* checkText = nullptr) {
  return EMessageBox(static_cast<CWnd*>(nullptr), text, caption, type, checkText);
}

// In one line of a box, whatever a server or a page put into it.
CString shortened(const CString& text, int longest = 200) {
  // The dots are added to the limit, so a long text ends up with up to three characters more.
  CString line = cutToSize(text, longest);
  for (int i = 0; i < line.GetLength(); ++i)
    if (static_cast<unsigned char>(line[i]) < ' ') line.SetAt(i, ' ');
  return text.GetLength() > longest ? line + "..." : line;
}

// What the person can do, or needn't. The first that fits counts.
struct TAdvice {
  int m_nError;         // 0: any
  const char* m_start;  // of what the server says
  const char* m_word;   // in it
  UINT m_text;
};
// Special cases stand before general ones. "530 Must issue a STARTTLS command first" fits the
// first row before "530" can ask for a login, and "554 Relay access denied" is a matter of login
// before the rows for "5" are reached. A reply with "4" comes before the error numbers, so a
// recipient refused for the moment gives IDS_SENT_LATER. Empty texts fit any reply, and the words
// must be in capitals. The last row fits everything and has to stay last.
constexpr TAdvice advices[] = {
    {0, "", "STARTTLS", IDS_NOT_ENCRYPTED},
    {0, "530", "", IDS_LOGIN_WANTED},
    {0, "", "AUTHENTICAT", IDS_LOGIN_WANTED},
    {0, "", "AUTH REQUIRED", IDS_LOGIN_WANTED},
    {0, "", "RELAYING", IDS_LOGIN_WANTED},
    {0, "", "RELAY ACCESS", IDS_LOGIN_WANTED},
    {0, "", "RELAY NOT", IDS_LOGIN_WANTED},
    {0, "", "TO RELAY", IDS_LOGIN_WANTED},
    {0, "", "RCPTHOSTS", IDS_LOGIN_WANTED},
    {0, "4", "", IDS_SENT_LATER},
    {SMTP_RECIPIENT_REFUSED, "", "", IDS_CORRECT_IT},
    {SMTP_SENDER_REFUSED, "", "", IDS_SENDER_REFUSED},
    {SMTP_TOO_LARGE, "", "", IDS_TOO_LARGE},
    {SMTP_BAD_MESSAGE, "552", "", IDS_TOO_LARGE},
    {SMTP_BAD_MESSAGE, "5", "", IDS_CORRECT_IT},
    {0, "5", "", IDS_SENT_LATER},
    {SMTP_MAY_HAVE_GONE, "", "", IDS_MAY_HAVE_GONE},
    {SMTP_NOT_TRUSTED, "", "", IDS_NOT_TRUSTED},
    {SMTP_NOT_ENCRYPTED, "", "", IDS_NOT_ENCRYPTED},
    {SMTP_NOT_CONNECTED, "", "", IDS_SERVER_NOT_REACHED},
    {SMTP_HOST_NOT_FOUND, "", "", IDS_SERVER_NOT_REACHED},
    {SMTP_LOOKUP_TIMED_OUT, "", "", IDS_SERVER_NOT_REACHED},
    {SMTP_CONNECT_TIMED_OUT, "", "", IDS_SERVER_NOT_REACHED},
    {0, "", "", IDS_SENDING_FAILED},
};

UINT adviceFor(const TUnsentMessage& letter) {
  CString refusal = letter.m_strRefusal;
  refusal.MakeUpper();
  const auto fits = [&](const TAdvice& advice) {
    return (!advice.m_nError || advice.m_nError == letter.m_nError) &&
           refusal.view().starts_with(advice.m_start) &&
           refusal.view().find(advice.m_word) != std::string_view::npos;
  };
  // There is a match in any case because of the last row, so the result of the search needs no
  // test.
  return std::ranges::find_if(advices, fits)->m_text;
}

CString reasonFor(const TUnsentMessage& letter, int longestRefusal) {
  CString reason;
  // Adds a line only when there is something to tell; the advice follows at the end without a line
  // break.
  const auto add = [&](UINT textID, const CString& what) {
    CString line;
    line.Format(CString(MAKEINTRESOURCE(textID)), shortened(what, longestRefusal).GetString());
    if (!what.IsEmpty()) reason += line + "\r\n";
  };
  add(IDS_SERVER_SAYS, letter.m_strRefusal);
  add(IDS_NOT_ACCEPTED, letter.m_strRefusedRecipients);
  return reason + CString(MAKEINTRESOURCE(adviceFor(letter)));
}

}  // namespace

// The size is counted in whole megabytes: 20.9 MB need 10 + 20 * 2 = 50, and the default of 0 asks
// for 10.
bool warnWhenLowOnDiskSpace(DWORD messageSize) {
  // It lies in a temporary file while the store takes it.
  const DWORD neededMegabytes = 10 + messageSize / (1024 * 1024) * 2;
  if (!CBaseMultiDocTemplate::IsLowOnDiskSpace(neededMegabytes)) return false;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_LOW_DISK_SPACE)), neededMegabytes);
  show(text, MB_ICONEXCLAMATION | MB_OK);
  return true;
}

bool askPerson(UINT textID) {
  return show(CString(MAKEINTRESOURCE(textID)), MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void tellRuleFailures(const std::vector<CString>& subjects) {
  CString text(MAKEINTRESOURCE(IDS_RULE_FAILED));
  for (const CString& subject : firstOf(subjects)) text += "\r\n\"" + shortened(subject) + "\"";
  // Ten subjects give eight lines and the dots.
  if (subjects.size() > mostLines) text += "\r\n...";
  show(text, MB_ICONEXCLAMATION | MB_OK);
}

// Letters that share a reason stand above it together.
void tellUnsent(const std::vector<TUnsentMessage>& unsent) {
  constexpr int mostOfAllRefusals = 1600;
  const std::span<const TUnsentMessage> told = firstOf(unsent);
  // The letters shown share the limit: eight get 200 characters for each text of their reason, two
  // get 800. The list must not be empty, since its size divides here.
  const int longestRefusal = mostOfAllRefusals / static_cast<int>(told.size());
  CString text(MAKEINTRESOURCE(IDS_MAIL_NOT_SENT)), reason;
  for (const TUnsentMessage& letter : told) {
    const CString own = reasonFor(letter, longestRefusal);
    // The reason is written when the next letter has a different one, and the last reason after
    // the loop. Letters A and B with reason X and C with Y give A, B, X, C, Y. Only neighbours are
    // compared, so the same reason can appear again further down.
    if (own != reason) text += (reason.IsEmpty() ? "" : "\r\n" + reason) + "\r\n";
    reason = own;
    text += "\r\n\"" + shortened(letter.m_strSubject) + "\"";
  }
  text += "\r\n" + reason;
  if (unsent.size() > told.size()) text += "\r\n\r\n...";
  show(text, MB_ICONEXCLAMATION | MB_OK);
}

void confirmDelivery(const CString& profile) {
  CMail settings;
  settings.Load(profile);
  if (settings.GetDontConfirmDelivery()) return;
  const int answer = ENotice(CString(MAKEINTRESOURCE(IDS_MAIL_SENT)), caption,
                             CString(MAKEINTRESOURCE(IDS_DONT_SHOW_AGAIN)));
  // Without the tick the settings aren't written, and the box appears again next time.
  if (!(answer & messageBoxChecked)) return;
  settings.SetDontConfirmDelivery(TRUE);
  settings.SaveAnswer();
}
