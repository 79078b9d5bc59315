/*
 * Looks for a rule's text in single values, in the body and in the headers of a message. Both
 * sides pass through `searchable` first, so they are compared in the same form. The body and the
 * headers are fetched from the engine when a condition first asks for them, and stay for later
 * conditions and rules.
 */
#include "suite/postcore/filters/filtered_message.h"

#include <algorithm>
#include <cctype>

#include "platform/kernel/searching.h"
#include "suite/postcore/mail_engine.h"

namespace {

// For finding, with one blank between two words.
std::string searchable(const CString& text) {
  std::string result = platform::searchKey(text.view());
  const auto isBlank = [](char character) {
    // Letters beyond ASCII can be negative as char, for which isspace is undefined.
    return std::isspace(static_cast<unsigned char>(character)) != 0;
  };
  // Line ends and tabs become blanks, then runs of blanks shrink to one: "a\r\n\tb" ends as "a b".
  std::ranges::replace_if(result, isBlank, ' ');
  const auto rest = std::ranges::unique(
      result, [](char left, char right) { return left == ' ' && right == ' '; });
  result.erase(rest.begin(), rest.end());
  return result;
}

// A header holds other letters in a code.
CString decodedHeaders(const CMessageInfo& info) {
  CString text = info.m_strSubject;
  const auto add = [&](const TAddress& address) { text += "\n" + address.m_strDisplayName; };
  if (info.m_pFrom) add(*info.m_pFrom);
  for (const CMailAddressList* const list : {&info.m_lstTo, &info.m_lstCc})
    for (POSITION position = list->GetHeadPosition(); position;) add(*list->GetNext(position));
  return text;
}

}  // namespace

bool CFilteredMessage::Contains(const CString& value, const CString& text) {
  return searchable(value).find(searchable(text)) != std::string::npos;
}

bool CFilteredMessage::BodyContains(const CString& text) {
  // The optional tells "not fetched yet" from an empty body, which so isn't fetched again.
  if (!m_body) {
    m_body = searchable(m_engine.GetMessageMgr().GetMessageBody(m_info.m_dwFolderID,
                                                                m_info.m_dwMessageID, bodyAsText));
  }
  return m_body->find(searchable(text)) != std::string::npos;
}

bool CFilteredMessage::HeadersContain(const CString& text) {
  if (!m_headers) {
    // The headers as they came and the decoded names and subject together, so a text is found in
    // either form.
    m_headers = searchable(
        m_engine.GetMessageMgr().GetMessageHeaders(m_info.m_dwFolderID, m_info.m_dwMessageID) +
        "\n" + decodedHeaders(m_info));
  }
  return m_headers->find(searchable(text)) != std::string::npos;
}
