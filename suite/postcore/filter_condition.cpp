#include "suite/postcore/filter_condition.h"

#include <cctype>

#include "platform/kernel/ansi.h"
#include "suite/postcore/filter_fields.h"
#include "suite/postcore/mail_engine.h"

namespace {

struct [[gnu::packed]] TConditionFields {
  DWORD m_type;
  DWORD m_field;
  DWORD m_comparison;
  char m_text[128];
};
static_assert(sizeof(TConditionFields) == 140);

bool IsBlank(char character) { return std::isspace(static_cast<unsigned char>(character)) != 0; }

bool BeginsWith(std::string_view value, std::string_view text) {
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (value.empty()) return false;
    if (!IsBlank(text[i])) {
      if (platform::upperCase(value[0]) != platform::upperCase(text[i])) return false;
      value.remove_prefix(1);
      continue;
    }
    if (!IsBlank(value[0])) return false;
    while (!value.empty() && IsBlank(value[0])) value.remove_prefix(1);
    while (i + 1 < text.size() && IsBlank(text[i + 1])) ++i;
  }
  return true;
}

// Letter case doesn't matter, nor where the mail's lines happen to end.
int Contains(const CString& value, const CString& text) {
  for (std::size_t place = 0; place <= value.view().size(); ++place)
    if (BeginsWith(value.view().substr(place), text.view())) return 1;
  return 0;
}

template <class Test>
int AnyOf(const CMailAddressList& addresses, Test test) {
  for (POSITION position = addresses.GetHeadPosition(); position;)
    if (test(*addresses.GetNext(position))) return 1;
  return 0;
}

template <class Test>
int AnyRecipient(const CMessageInfo& info, Test test) {
  return AnyOf(info.m_lstTo, test) || AnyOf(info.m_lstCc, test);
}

// Nobody is a stranger while the address book can't be read: the mail of friends would be deleted.
int IsFromStranger(const CMessageInfo& info, CMailEngine& engine) {
  CPersonList& addressBook = engine.GetAddressBook();
  return info.m_pFrom && addressBook.IsOpen() &&
         !addressBook.AddressIsInList(info.m_pFrom->m_strAddress);
}

int IsToPerson(const CMessageInfo& info, const CMail& settings) {
  const auto isTo = [&](const CString& own) {
    return AnyRecipient(info,
                        [&](const TAddress& entry) { return Contains(entry.m_strAddress, own); });
  };
  if (isTo(settings.GetSTR(CProfile::EmailAddress))) return 1;
  for (int i = 0; i < settings.GetServers().GetSize(); ++i)
    if (isTo(settings.GetServers()[i].GetEmailAddress())) return 1;
  return 0;
}

}  // namespace

int CFilterCondition::Load(HANDLE file) {
  TConditionFields fields;
  if (!ReadRecord(file, fields)) return 0;
  m_eType = static_cast<EFilterType>(fields.m_type);
  m_eField = static_cast<EFilterField>(fields.m_field);
  m_eComparison = static_cast<EFilterComparison>(fields.m_comparison);
  m_strText = TextOfField(fields.m_text);
  return 1;
}

int CFilterCondition::Save(HANDLE file) const {
  TConditionFields fields{m_eType, m_eField, m_eComparison, ""};
  FillField(fields.m_text, m_strText);
  return WriteRecord(file, fields);
}

int CFilterCondition::MessageMeetsCondition(DWORD folder, DWORD message, const CMessageInfo& info,
                                            CMailEngine& engine) const {
  switch (m_eType) {
    case filterStandardJunkTest:
      return IsFromStranger(info, engine) && !IsToPerson(info, engine.GetProfile());
    case filterAggressiveJunkTest:
      return IsFromStranger(info, engine);
    default:
      return MeetsUserTest(folder, message, info, engine);
  }
}

// Of a comparison with text; the ones with the address book are false for what has no address.
int CFilterCondition::MatchesText(int contains) const {
  return m_eComparison == filterContains         ? contains
         : m_eComparison == filterDoesNotContain ? !contains
                                                 : 0;
}

int CFilterCondition::MeetsUserTest(DWORD folder, DWORD message, const CMessageInfo& info,
                                    CMailEngine& engine) const {
  CMessageMgr& messages = engine.GetMessageMgr();
  const auto isKnown = [&](const TAddress& entry) {
    return engine.GetAddressBook().AddressIsInList(entry.m_strAddress);
  };
  const BOOL isAboutPersons =
      m_eComparison == filterIsInAddressBook || m_eComparison == filterIsNotInAddressBook;
  if (isAboutPersons && !engine.GetAddressBook().IsOpen()) return 0;
  switch (m_eField) {
    case filterSender: {
      const TAddress* const from = info.m_pFrom;
      if (m_eComparison == filterIsInAddressBook) return from && isKnown(*from);
      if (m_eComparison == filterIsNotInAddressBook) return from && !isKnown(*from);
      return MatchesText(from && (Contains(from->m_strDisplayName, m_strText) ||
                                  Contains(from->m_strAddress, m_strText)));
    }
    case filterRecipients:
      if (m_eComparison == filterIsInAddressBook) return AnyRecipient(info, isKnown);
      if (m_eComparison == filterIsNotInAddressBook) return !AnyRecipient(info, isKnown);
      return MatchesText(AnyRecipient(
          info, [&](const TAddress& entry) { return Contains(entry.m_strAddress, m_strText); }));
    case filterSubject:
      return MatchesText(Contains(info.m_strSubject, m_strText));
    case filterBody:
      return MatchesText(Contains(messages.GetMessageBody(folder, message, bodyAsText), m_strText));
    case filterHeaders:
      return MatchesText(Contains(messages.GetMessageHeaders(folder, message), m_strText));
    default:
      return 0;
  }
}
