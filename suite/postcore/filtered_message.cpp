#include "suite/postcore/filtered_message.h"

#include <cctype>

#include "platform/kernel/ansi.h"
#include "suite/postcore/mail_engine.h"

namespace {

// In capitals, and with one blank between two words.
std::string Searchable(const CString& text) {
  std::string result;
  result.reserve(text.view().size());
  for (const char character : text.view()) {
    const bool isBlank = std::isspace(static_cast<unsigned char>(character)) != 0;
    if (!isBlank)
      result += platform::upperCase(character);
    else if (!result.ends_with(' '))
      result += ' ';
  }
  return result;
}

}  // namespace

BOOL CFilteredMessage::Contains(const CString& value, const CString& text) {
  return Searchable(value).find(Searchable(text)) != std::string::npos;
}

BOOL CFilteredMessage::BodyContains(const CString& text) {
  if (!m_body) {
    m_body = Searchable(m_engine.GetMessageMgr().GetMessageBody(m_info.m_dwFolderID,
                                                                m_info.m_dwMessageID, bodyAsText));
  }
  return m_body->find(Searchable(text)) != std::string::npos;
}

BOOL CFilteredMessage::HeadersContain(const CString& text) {
  if (!m_headers) {
    m_headers = Searchable(
        m_engine.GetMessageMgr().GetMessageHeaders(m_info.m_dwFolderID, m_info.m_dwMessageID));
  }
  return m_headers->find(Searchable(text)) != std::string::npos;
}
