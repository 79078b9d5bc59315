#include "suite/postcore/filters/filter_condition.h"

#include "suite/postcore/filters/filter_fields.h"
#include "suite/postcore/filters/filtered_message.h"
#include "suite/postcore/mail_engine.h"

namespace {

struct [[gnu::packed]] TConditionFields {
  DWORD m_type;
  DWORD m_field;
  DWORD m_comparison;
  char m_text[128];
};
static_assert(sizeof(TConditionFields) == 140);

template <class Test>
bool anyOf(const CMailAddressList& addresses, Test test) {
  for (POSITION position = addresses.GetHeadPosition(); position;)
    if (test(*addresses.GetNext(position))) return true;
  return false;
}

template <class Test>
bool anyRecipient(const CMessageInfo& info, Test test) {
  return anyOf(info.m_lstTo, test) || anyOf(info.m_lstCc, test);
}

// Nobody is a stranger while the address book can't be read: the mail of friends would be deleted.
bool isFromStranger(const CMessageInfo& info, CMailEngine& engine) {
  CPersonList& addressBook = engine.GetAddressBook();
  return info.m_pFrom && addressBook.IsOpen() &&
         !addressBook.AddressIsInList(info.m_pFrom->m_strAddress);
}

bool isToPerson(const CMessageInfo& info, const CMail& settings) {
  const auto isTo = [&](const CString& own) {
    return anyRecipient(info, [&](const TAddress& entry) {
      return CFilteredMessage::Contains(entry.m_strAddress, own);
    });
  };
  if (isTo(settings.GetSTR(CProfile::EmailAddress))) return true;
  for (int i = 0; i < settings.GetServers().GetSize(); ++i)
    if (isTo(settings.GetServers()[i].GetEmailAddress())) return true;
  return false;
}

}  // namespace

int CFilterCondition::Load(HANDLE file) {
  TConditionFields fields;
  if (!readRecord(file, fields)) return 0;
  m_eType = static_cast<EFilterType>(fields.m_type);
  m_eField = static_cast<EFilterField>(fields.m_field);
  m_eComparison = static_cast<EFilterComparison>(fields.m_comparison);
  m_strText = textOfField(fields.m_text);
  return 1;
}

int CFilterCondition::Save(HANDLE file) const {
  TConditionFields fields{m_eType, m_eField, m_eComparison, ""};
  fillField(fields.m_text, m_strText);
  return writeRecord(file, fields);
}

int CFilterCondition::MessageMeetsCondition(CFilteredMessage& message) const {
  const CMessageInfo& info = message.GetInfo();
  CMailEngine& engine = message.GetEngine();
  switch (m_eType) {
    case filterStandardJunkTest:
      return isFromStranger(info, engine) && !isToPerson(info, engine.GetProfile());
    case filterAggressiveJunkTest:
      return isFromStranger(info, engine);
    default:
      return MeetsUserTest(message);
  }
}

// Of a comparison with text; the ones with the address book are false for what has no address.
bool CFilterCondition::MatchesText(bool contains) const {
  return m_eComparison == filterContains         ? contains
         : m_eComparison == filterDoesNotContain ? !contains
                                                 : false;
}

bool CFilterCondition::MeetsUserTest(CFilteredMessage& message) const {
  const CMessageInfo& info = message.GetInfo();
  CPersonList& addressBook = message.GetEngine().GetAddressBook();
  const auto isKnown = [&](const TAddress& entry) {
    return addressBook.AddressIsInList(entry.m_strAddress);
  };
  const auto contains = [&](const CString& value) {
    return CFilteredMessage::Contains(value, m_strText);
  };
  const bool isAboutPersons =
      m_eComparison == filterIsInAddressBook || m_eComparison == filterIsNotInAddressBook;
  if (isAboutPersons && !addressBook.IsOpen()) return false;
  switch (m_eField) {
    case filterSender: {
      const TAddress* const from = info.m_pFrom;
      if (m_eComparison == filterIsInAddressBook) return from && isKnown(*from);
      if (m_eComparison == filterIsNotInAddressBook) return from && !isKnown(*from);
      return MatchesText(from &&
                         (contains(from->m_strDisplayName) || contains(from->m_strAddress)));
    }
    case filterRecipients:
      if (m_eComparison == filterIsInAddressBook) return anyRecipient(info, isKnown);
      if (m_eComparison == filterIsNotInAddressBook) return !anyRecipient(info, isKnown);
      return MatchesText(
          anyRecipient(info, [&](const TAddress& entry) { return contains(entry.m_strAddress); }));
    case filterSubject:
      return MatchesText(contains(info.m_strSubject));
    case filterBody:
      return MatchesText(message.BodyContains(m_strText));
    case filterHeaders:
      return MatchesText(message.HeadersContain(m_strText));
    default:
      return false;
  }
}
