/*
 * Carries a POP3 conversation from the making of its client to the farewell, for classes that
 * derive from it. Connect makes the client whose number the other calls use, and Disconnect or
 * BreakOff gives it up. Deleting goes by message number, and messages chosen by identity are first
 * compared with what the server holds now. The deletions take effect only when Disconnect ends the
 * session properly.
 */
#include "suite/postcore/transfer/pop3_worker.h"

#include "suite/postcore/messages/message_mgr.h"

namespace {

constexpr DWORD secondsOfSilence = 300;

}  // namespace

bool CPop3Worker::Connect(const TMailAccount& account) {
  // Forgets the cancel of an earlier conversation. One for the whole transfer stands in
  // m_bCancelRequested and is looked at below.
  m_bCancel = false;
  m_bBusy = true;
  m_nClient = POP3_Create();
  if (m_nClient == -1) {
    OnFailure(Step::Create, 0);
    return false;
  }
  POP3_SetTimeout(m_nClient, secondsOfSilence);
  OnStep(Step::Create, account);
  OnStep(Step::Connect, account);
  // It may have come before there was a client.
  if (m_bCancel || m_bCancelRequested) Cancel();
  int result =
      POP3_OpenConnection(m_nClient, account.m_strServer, static_cast<int>(account.m_nPort));
  if (result != 0) {
    OnFailure(Step::Connect, result);
    return false;
  }
  OnStep(Step::LogIn, account);
  result = POP3_Login(m_nClient, account.m_strAccount, account.m_strPassword);
  if (result != 0) OnFailure(Step::LogIn, result);
  return result == 0;
}

int CPop3Worker::Disconnect() {
  const int result = POP3_Quit(m_nClient);
  BreakOff();
  return result;
}

void CPop3Worker::BreakOff() {
  // The member holds -1 before the client is destroyed, so a Cancel that reads it from then on no
  // longer gets the old number.
  POP3_Destroy(m_nClient.exchange(-1));
  m_bBusy = false;
}

int CPop3Worker::CompareIdentity(int number, const CString& identity) {
  if (identity.IsEmpty()) return sameMessage;  // an earlier release took no note of it
  char file[MAX_PATH] = "";
  // Zero lines of the body are asked for: the headers are enough to work out the identity.
  const int result = POP3_GetMessageTop(m_nClient, number, 0, file);
  if (result != 0) return result;
  const bool isSame = CMessageMgr::GetIdentity(file) == identity;
  DeleteFile(file);
  return isSame ? sameMessage : otherMessage;
}

std::vector<int> CPop3Worker::CompareIdentities(const std::vector<TListedMessage>& messages) {
  std::vector<int> asked, results;
  for (const TListedMessage& message : messages)
    if (!message.m_strIdentity.IsEmpty()) asked.push_back(message.m_nNumber);
  // Messages without an identity are left out because CompareIdentity never asks the server about
  // them. What is announced must match what is then asked for, in the same order.
  AnnounceHeaders(asked);
  for (const TListedMessage& message : messages) {
    const int earlier = results.empty() ? sameMessage : results.back();
    // A refusal concerns one message, so the next is still asked for. Another failure is handed on
    // to all that follow: if the second of four fails so, the third and fourth get its result
    // without a question.
    const bool isOver = !IsKnown(earlier) && earlier != POP3_REFUSED;
    results.push_back(isOver ? earlier : CompareIdentity(message.m_nNumber, message.m_strIdentity));
  }
  return results;
}

int CPop3Worker::DeleteAll(const std::vector<int>& numbers) {
  return POP3_DeleteMessages(m_nClient, numbers.data(), static_cast<DWORD>(numbers.size()));
}

int CPop3Worker::DeleteFetched(const std::vector<TListedMessage>& messages,
                               const CDownloadedMessageList& here) {
  std::vector<int> numbers;
  for (const TListedMessage& message : messages)
    if (here.Find(message.m_strUniqueID)) numbers.push_back(message.m_nNumber);
  const int result = DeleteAll(numbers);
  // With two of three messages here, those two are marked for deletion and the result is still
  // POP3_REFUSED, because one stays.
  return numbers.size() == messages.size() ? result : POP3_REFUSED;
}

bool CPop3Worker::DeleteThoseStillThere(const std::vector<TListedMessage>& messages,
                                        std::vector<std::size_t>& deleted) {
  const std::vector<int> comparisons = CompareIdentities(messages);
  std::vector<int> numbers;
  bool isAllKnown = true;
  for (std::size_t i = 0; i < messages.size(); ++i) {
    // A different message under the number means that the wanted one is gone, which counts as
    // known. Comparisons of 0, 1, 0 give the places 0 and 2 and true; a refusal instead of the 1
    // gives the same places, but false.
    isAllKnown = isAllKnown && IsKnown(comparisons[i]);
    if (comparisons[i] != sameMessage) continue;
    deleted.push_back(i);
    numbers.push_back(messages[i].m_nNumber);
  }
  if (DeleteAll(numbers) == 0) return isAllKnown;
  deleted.clear();  // nobody can tell which it refused
  return false;
}
