#include "suite/postview/filters/rule_words.h"

#include <map>

#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

static const char indent[] = "   ";

template <class... Arguments>
static CString fill(UINT textID, const Arguments&... arguments) {
  CString text;
  text.Format(LoadResourceString(textID), arguments...);
  return text;
}

CString GetFolderName(DWORD folder) {
  TFolderInfo* info = nullptr;
  return GetMailFolderTree().GetFolderInfo(folder, info) ? info->m_strName : CString();
}

static CString describeCondition(const CFilterCondition& condition) {
  static const std::map<EFilterField, UINT> fields = {{filterSender, IDS_RULE_FROM},
                                                      {filterRecipients, IDS_RULE_TO_OR_CC},
                                                      {filterSubject, IDS_RULE_SUBJECT},
                                                      {filterBody, IDS_RULE_BODY}};
  const auto found = fields.find(condition.GetField());
  const CString field = found == fields.end() ? CString() : LoadResourceString(found->second);
  switch (condition.GetComparison()) {
    case filterContains:
      return fill(IDS_RULE_CONTAINS, field, condition.GetText());
    case filterDoesNotContain:
      return fill(IDS_RULE_CONTAINS_NOT, field, condition.GetText());
    case filterIsInAddressBook:
      return fill(IDS_RULE_KNOWN_SENDER, field);
    case filterIsNotInAddressBook:
      return fill(IDS_RULE_UNKNOWN_SENDER, field);
  }
  return CString();
}

static CString describeAction(const CFilterAction& action) {
  const auto folder = [&action] {
    const CString name = GetFolderName(action.GetTargetFolderID());
    return name.IsEmpty() ? LoadResourceString(IDS_RULE_UNKNOWN_FOLDER) : name;
  };
  switch (action.GetAction()) {
    case filterMove:
      return fill(IDS_RULE_MOVE, folder());
    case filterCopy:
      return fill(IDS_RULE_COPY, folder());
    case filterDelete:
      return LoadResourceString(IDS_RULE_DELETE);
    case filterForward:
      return fill(IDS_RULE_FORWARD, action.GetText());
    case filterReply:
      return fill(IDS_RULE_REPLY, action.GetText());
    default:
      return LoadResourceString(IDS_RULE_NOTHING);
  }
}

std::vector<CString> buildRuleDescription(const CFilterRule& rule) {
  std::vector<CString> lines;
  POSITION position = rule.GetFirstConditionPosition();
  if (position) {
    lines.push_back(
        LoadResourceString(rule.AllConditionsMustBeTrue() ? IDS_RULE_ALL : IDS_RULE_ANY));
    while (position) {
      const CString words = describeCondition(rule.GetNextCondition(position));
      if (!words.IsEmpty()) lines.push_back(indent + words);
    }
    lines.push_back(LoadResourceString(IDS_RULE_THEN));
  } else {
    lines.push_back(LoadResourceString(IDS_RULE_ALWAYS));
  }
  lines.push_back(indent + describeAction(rule.GetAction()));
  if (rule.StopIfActionTaken()) lines.push_back(indent + LoadResourceString(IDS_RULE_STOP));
  return lines;
}
