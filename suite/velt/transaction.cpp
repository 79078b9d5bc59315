/*
 * Turns an action into a fixed list of steps and runs them one at a time. The constructor builds
 * the list through TransactionSteps::Of; the caller then alternates RunStep and Advance until a
 * step fails or the list ends. All steps work on the same connection, session and profile, so each
 * relies on what earlier ones have sent or read. A step that ends in a question is run again after
 * Answer, without Advance.
 */
#include "suite/velt/transaction.h"

#include "suite/interfaces/registration_client.h"
#include "suite/velt/resource.h"

// A friend of CTransaction, so its static functions can reach the private members and still fit
// the plain function pointer type Step.
struct TransactionSteps {
  using Steps = std::vector<CTransaction::Step>;

  static LONG Connect(CTransaction& transaction) {
    return transaction.m_lines.EstablishSocketConnection(
        ServerPlace::Find(transaction.m_encrypted));
  }
  static LONG HandShake(CTransaction& transaction) {
    return transaction.m_session.HandShake(transaction.m_profile.GetSTR(CProfile::RegNo1),
                                           transaction.m_encrypted);
  }
  static LONG Authorize(CTransaction& transaction) {
    return transaction.m_session.WriteAndGetOk("AUTHORIZE");
  }
  static LONG Read(CTransaction& transaction) {
    return transaction.m_session.WriteAndGetOk("READ");
  }
  static LONG Update(CTransaction& transaction) {
    return transaction.m_session.WriteAndGetOk("UPDATE");
  }
  static LONG Reset(CTransaction& transaction) {
    return transaction.m_session.WriteAndGetOk("RESET");
  }
  // Makes a Step out of a member function: the method is a template argument, so each one gets a
  // function of its own and nothing has to be stored beside the pointer.
  template <LONG (CAccountExchange::*Method)()>
  static LONG Account(CTransaction& transaction) {
    return (transaction.m_account.*Method)();
  }
  template <ListKind Kind>
  static LONG List(CTransaction& transaction) {
    return transaction.m_lists.UpdateListFile(Kind);
  }

  static Steps Of(LONG action);
};

TransactionSteps::Steps TransactionSteps::Of(LONG action) {
  using Exchange = CAccountExchange;
  constexpr auto login = Account<&Exchange::LoginInfo>;
  constexpr auto payment = Account<&Exchange::PaymentInfo>;
  constexpr auto member = Account<&Exchange::MemberInfo>;
  constexpr auto order = Account<&Exchange::Order>;
  constexpr auto registrationNumber = Account<&Exchange::RegistrationNumber>;
  constexpr auto internetFields = Account<&Exchange::GetInternetFields>;
  constexpr auto messages = List<ListKind::phoneMessages>;

  // GetProgressText and the controller's trace count on these two being steps 0 and 1.
  Steps steps{Connect, HandShake};
  const auto add = [&](std::initializer_list<CTransaction::Step> more) {
    steps.insert(steps.end(), more);
  };
  const auto addLists = [&] {
    add({registrationNumber, List<ListKind::phones>, List<ListKind::preferredPhones>,
         List<ListKind::products>, messages});
  };
  // An action that isn't listed gets no steps of its own, just the two above and internetFields.
  switch (action) {
    case MT_CREATE_ACCOUNT:
      add({payment, Authorize, login, Account<&Exchange::NewMemberInfo>, member, order});
      break;
    case MT_RETRIEVE_ACCOUNT:
      add({login, Authorize, Read, Account<&Exchange::GetAllFields>});
      addLists();
      break;
    case MT_RETRIEVE_ACCOUNT_NOLISTS:
      add({login, Authorize, Read, Account<&Exchange::GetAllFields>, registrationNumber});
      break;
    case MT_UPDATE_ACCOUNT:
      // AUTHORIZE and READ appear twice: after UPDATE and RESET the login is sent anew, and the
      // lists follow only then. With the two opening steps, five list steps and internetFields
      // this makes 19 steps.
      add({login, Authorize, Read, Account<&Exchange::LoginChange>, payment, member, Update, Reset,
           Account<&Exchange::ChangedLoginInfo>, Authorize, Read});
      addLists();
      break;
    case MT_GET_PHONE_LIST:
      add({List<ListKind::phones>, messages});
      // The list actions return early, because they leave out internetFields.
      return steps;
    case MT_GET_PREFERRED_PHONE_LIST:
      add({List<ListKind::preferredPhones>, messages});
      return steps;
    case MT_GET_ALL_LISTS:
    case MT_GET_ALL_LISTS_MB:
      addLists();
      return steps;
    case MT_CREATE_MAILBOX:
      add({login, Authorize, payment, Account<&Exchange::MailboxLoginInfo>, member, order});
      break;
  }
  steps.push_back(internetFields);
  return steps;
}

namespace {

// What anybody may know goes in the clear.
bool isListDownload(LONG action) {
  // These are the same actions that return early in Of. For them encryption is dropped even if the
  // caller asked for it.
  return action == MT_GET_PHONE_LIST || action == MT_GET_PREFERRED_PHONE_LIST ||
         action == MT_GET_ALL_LISTS || action == MT_GET_ALL_LISTS_MB;
}

UINT progressTextOf(LONG action) {
  static constexpr std::pair<LONG, UINT> texts[] = {
      {MT_CREATE_ACCOUNT, IDS_CREATING_ACCOUNT},
      {MT_RETRIEVE_ACCOUNT, IDS_RETRIEVING_ACCOUNT},
      {MT_RETRIEVE_ACCOUNT_NOLISTS, IDS_RETRIEVING_ACCOUNT},
      {MT_UPDATE_ACCOUNT, IDS_UPDATING_ACCOUNT},
      {MT_GET_PHONE_LIST, IDS_UPDATING_PHONE_LIST},
      {MT_GET_PREFERRED_PHONE_LIST, IDS_UPDATING_PHONE_LIST},
      {MT_GET_ALL_LISTS, IDS_UPDATING_LISTS},
      {MT_GET_ALL_LISTS_MB, IDS_UPDATING_LISTS},
      {MT_CREATE_MAILBOX, IDS_CREATING_MAILBOX},
  };
  const auto* const known = std::ranges::find(texts, action, &std::pair<LONG, UINT>::first);
  return known == std::end(texts) ? 0 : known->second;
}

}  // namespace

// The session keeps a reference to m_lines, which is declared before it and so is destroyed after
// it.
CTransaction::CTransaction(const ServerClient& client, bool encrypted, const CProfile& profile)
    : m_client(client),
      m_encrypted(encrypted && !isListDownload(client.action)),
      m_profile(profile),
      m_session(m_lines, client),
      m_account(m_session, m_profile, client.action),
      m_lists(m_session, m_profile, client.action),
      m_steps(TransactionSteps::Of(client.action)) {}

UINT CTransaction::GetProgressText() const {
  // The numbers are places in m_steps. Step 1 can announce that the server was found because it is
  // reached only after Connect has succeeded; an action without a text gives 0.
  switch (m_step) {
    case 0:
      return IDS_FINDING_SERVER;
    case 1:
      return IDS_SERVER_FOUND;
    case 2:
      return progressTextOf(m_client.action);
    default:
      return 0;
  }
}

LONG CTransaction::RunStep() {
  // Otherwise the flags of an earlier question would make the controller ask it again.
  m_session.m_message = {};
  if (m_answer) {
    const LONG result = m_session.SendCommand("RESULT", *m_answer ? "1" : "0");
    // Cleared before the result is checked, so an answer is sent once at most. After a yes to a
    // question during AUTHORIZE, "RESULT=1" goes out and then AUTHORIZE is sent again.
    m_answer.reset();
    if (result != 0) return result;
  }
  return m_steps[m_step](*this);
}
