#include "suite/velt/account_exchange.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/interfaces/progress.h"
#include "suite/interfaces/registration_client.h"
#include "suite/provider/provider.h"
#include "suite/velt/profile_fields.h"

namespace {

enum ArchiveMode : unsigned { archiveWrite = 0, archiveRead = 1 };

constexpr int registrationCommands = 10;

CString orFallback(const CString& text, const CString& fallback) {
  return text.IsEmpty() ? fallback : text;
}

// "08/2003" as "08/03"
CString shortDate(const CString& expiration) { return expiration.Left(3) + expiration.Right(2); }

bool loadProducts(CProductList& products) {
  try {
    return products.Serialize(archiveRead);
  } catch (CException* exception) {
    exception->Delete();
    return false;
  }
}

}  // namespace

bool CAccountExchange::IsUnchanged(LONG mark) const {
  return m_action == MT_UPDATE_ACCOUNT && mark == 0;
}

LONG CAccountExchange::SendFields(std::initializer_list<Field> fields) {
  for (const Field& field : fields) {
    const LONG result = m_session.SendCommand("SETMANYFIELDS", field.name + "=" + field.value);
    if (result != 0) return result;
  }
  return 0;
}

LONG CAccountExchange::SendGroup(std::initializer_list<Field> fields) {
  const LONG result = SendFields(fields);
  return result != 0 ? result : m_session.SendCommand("CEND");
}

// --- Who the user is ---

LONG CAccountExchange::LoginInfo() {
  return SendGroup({{"AUTHTYPE", "EMail"},
                    {"USERNAME", Text(CProfile::PrimEmailID)},
                    {"PASSWORD", Text(CProfile::PW2)},
                    {"DOMAIN", Text(CProfile::Domain)}});
}

LONG CAccountExchange::MailboxLoginInfo() {
  return SendGroup({{"USERNAME", Text(CProfile::SubEmailID)}, {"PASSWORD", Text(CProfile::PW3)}});
}

LONG CAccountExchange::LoginChange() {
  const CString name = Text(CProfile::NewPrimEmailID);
  const CString password = Text(CProfile::PW8);
  if (IsUnchanged(m_profile.m_lLoginChanged) || (name.IsEmpty() && password.IsEmpty())) return 0;
  LONG result = 0;
  if (!name.IsEmpty()) result = SendFields({{"NEWUSERNAME", name}});
  if (result == 0 && !password.IsEmpty()) result = SendFields({{"PASSWORD", password}});
  return result != 0 ? result : SendGroup({{"DOMAIN", Text(CProfile::Domain)}});
}

LONG CAccountExchange::ChangedLoginInfo() {
  return SendGroup(
      {{"USERNAME", orFallback(Text(CProfile::NewPrimEmailID), Text(CProfile::PrimEmailID))},
       {"PASSWORD", orFallback(Text(CProfile::PW8), Text(CProfile::PW2))},
       {"DOMAIN", Text(CProfile::Domain)},
       {"AUTHTYPE", "EMail"}});
}

LONG CAccountExchange::PaymentInfo() {
  if (IsUnchanged(m_profile.m_lPaymentChanged)) return 0;
  // A mailbox is paid for with the account that it belongs to.
  if (m_action == MT_CREATE_MAILBOX) {
    return SendGroup({{"CREDITCARDNAME", "Other"},
                      {"CREDITCARDNUMBER", "TESTCARD"},
                      {"EXPIRATIONDATE", "12/99"}});
  }
  return SendGroup({{"CREDITCARDNAME", Text(CProfile::CCType)},
                    {"CREDITCARDNUMBER", Text(CProfile::No1)},
                    {"EXPIRATIONDATE", shortDate(Text(CProfile::CCExp))},
                    {"ABANUMBER", Text(CProfile::ABANo)},
                    {"BANKACCOUNTNUMBER", Text(CProfile::BNo)},
                    {"BANKACCOUNTTYPE", Text(CProfile::BType)}});
}

LONG CAccountExchange::MemberInfo() {
  if (IsUnchanged(m_profile.m_lMemberChanged)) {
    _TRACE("Leaving CVelt_MemberInfo. Nothing to do..\n");
    return 0;
  }
  CString country;
  country.Format("%lu", m_profile.GetDWORD(CProfile::CountryID));
  return SendGroup({{"FIRSTNAME", Text(CProfile::FName)},
                    {"LASTNAME", Text(CProfile::LName)},
                    {"MINITIAL", Text(CProfile::MName)},
                    {"ADDRESS1", Text(CProfile::Address)},
                    {"CITY", Text(CProfile::City)},
                    {"STATE", Text(CProfile::State)},
                    {"ZIP", orFallback(Text(CProfile::Zip), "00000")},
                    {"DAYPHONE", Text(CProfile::DayNo)},
                    {"HOMEPHONE", Text(CProfile::EveNo)},
                    {"COMPANYNAME", Text(CProfile::Company)},
                    {"COUNTRY", country},
                    {"COMPUTERID", Text(CProfile::ComputerID)},
                    {"DOMAIN", Text(CProfile::Domain)}});
}

// --- Where the user comes from ---

LONG CAccountExchange::RegistrationNumber() {
  const CString number = m_action == MT_GET_ALL_LISTS_MB ? CString(provider::registrationNumber)
                                                         : Text(CProfile::RegNo1);
  return SendGroup({{"REGISTRATIONNO", number}});
}

LONG CAccountExchange::SendRegistrationNumbers() {
  CSetupCfg script;
  script.SetFile(CSetupData().GetSetupCfgPath());
  if (script.IsNewRegistrationScheme()) {
    CRegCmdArray commands;
    script.GetRegCommands(commands);
    LONG result = 0;
    for (int number = 1; number <= registrationCommands && result == 0; ++number) {
      const CRegCmdEntry entry = commands.GetRegCmd(number);
      if (entry.number == number) result = SendFields({{entry.command, Text(entry.GetRegEnum())}});
    }
    return result;
  }

  const struct {
    CString name;
    CProfile::ProfileStringEnum number;
  } furtherNumbers[] = {
      {orFallback(script.GetAltRegNo2Cmd(), "TRACKINGNO"), CProfile::RegNo2},
      {script.GetAltRegNo3Cmd(), CProfile::RegNo3},
      {script.GetAltRegNo4Cmd(), CProfile::RegNo4},
  };
  LONG result = RegistrationNumber();
  for (const auto& [name, number] : furtherNumbers)
    if (result == 0 && !name.IsEmpty()) result = SendFields({{name, Text(number)}});
  return result;
}

LONG CAccountExchange::NewMemberInfo() {
  LONG result = SendFields({{"SERIALNO", Text(CProfile::SerNo)}});
  if (result == 0) result = SendRegistrationNumbers();
  return result != 0 ? result : SendGroup({{"REFEREE", Text(CProfile::ReferralName)}});
}

// --- What the user orders ---

LONG CAccountExchange::SendOrder() {
  CProductList products;
  if (!loadProducts(products)) return veltInternalFailure;
  CProductData product;
  for (int number = 1; products.GetNext(product) == 0; ++number) {
    CString order;
    order.Format("%d=%s=1=NA=%s", number, product[CProductData::fieldItem],
                 product[CProductData::fieldRegistrationNumber]);
    if (const LONG result = m_session.SendCommand("ORDER", order)) return result;
  }
  return m_session.SendCommand("CEND");
}

// A refused user name isn't the end: the server is first asked for one that is free.
LONG CAccountExchange::Order() {
  if (const LONG result = SendOrder()) return result;
  LONG nameRefused = 0;
  const LONG result = m_session.ReadReplies(
      CServerSession::longestAccount, [&](int code, const CString& data) -> LONG {
        if (code == replyField) {
          CString value;
          const CString name = cutAt(data, '=', value);
          SetRegFields(m_profile, name, value);
          m_profile.SerializeEx(archiveWrite);
          return 0;
        }
        const LONG refused = m_session.HandleServerReply(code, data);
        if (refused == 0 || nameRefused != 0 || !(m_session.m_message.flags & progressUserName))
          return refused;
        nameRefused = refused;
        return m_session.SendCommand("GETFIELD", "TRYUSERNAME");
      });
  return nameRefused != 0 ? nameRefused : result;
}

// --- What the server knows ---

LONG CAccountExchange::DownloadFields(const char* command, bool allMustFit) {
  if (const LONG result = m_session.SendCommand(command)) return result;
  const LONG result = m_session.ReadReplies(
      CServerSession::longestAccount, [&](int code, const CString& data) -> LONG {
        if (code != replyField) return m_session.HandleServerReply(code, data);
        CString value;
        const CString name = cutAt(data, '=', value);
        const LONG stored = SetRegFields(m_profile, name, value);
        return allMustFit ? stored : 0;
      });
  if (result != 0) return result;
  if (!HasUsableNames()) {
    _TRACE("DownloadFields: no folder can bear this account's name\n");
    return veltInternalFailure;
  }
  return m_profile.SerializeEx(archiveWrite) ? 0 : veltInternalFailure;
}

// The server's fields name the account and its mailboxes, unless the user does it.
bool CAccountExchange::HasUsableNames() const {
  bool usable = CProfile::IsUsableName(Text(CProfile::PrimEmailID) + "@" + Text(CProfile::Domain));
  for (POSITION place = m_profile.m_mailboxes.GetHeadPosition(); place;) {
    const CProfile& mailbox = *m_profile.m_mailboxes.GetNext(place);
    usable = usable && CProfile::IsUsableName(mailbox.GetSTR(CProfile::EmailAddress));
  }
  return usable;
}

LONG CAccountExchange::GetAllFields() {
  _TRACE("Entering CVelt_GetAllFields...\n");
  const LONG result = DownloadFields("GETALLFIELDS", true);
  _TRACE("Leaving CVelt_GetAllFields. Result = %d\n", result);
  return result;
}

LONG CAccountExchange::GetInternetFields() {
  _TRACE("Entering CVelt_GetInternetFields...\n");
  const LONG result = DownloadFields("GETINTERNETFIELDS", false);
  _TRACE("Leaving CVelt_GetInternetFields. Result = %d\n", result);
  return result;
}
