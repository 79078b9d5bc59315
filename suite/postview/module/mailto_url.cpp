#include "suite/postview/module/mailto_url.h"

#include <cctype>
#include <set>
#include <string>

#include "platform/kernel/unicode.h"
#include "suite/postcore/text/text_conversion.h"

bool SplitUrl(const CString& url, CString& scheme, CString& rest, CURLParams& parameters) {
  scheme.Empty();
  rest.Empty();
  parameters.RemoveAll();
  const int colon = url.Find(':');
  if (colon <= 0) return false;
  scheme = url.Left(colon);
  rest = url.Mid(colon + 1);
  const int question = rest.Find('?');
  if (question < 0) return true;
  CString query = rest.Mid(question + 1);
  rest = rest.Left(question);
  for (int equals; (equals = query.Find('=')) >= 0;) {
    const CString value = query.Mid(equals + 1);
    const int end = value.Find('&');
    parameters.AddTail({query.Left(equals), end < 0 ? value : value.Left(end)});
    query = end < 0 ? CString() : value.Mid(end + 1);
  }
  return true;
}

bool ParseMailtoUrl(const CString& url, TMailtoUrl& mail) {
  CString scheme, to, cc;
  CURLParams parameters;
  if (!SplitUrl(url, scheme, to, parameters) || scheme.CompareNoCase("mailto") != 0) return false;
  std::set<CString> seen;  // of several with one name the first counts
  for (POSITION position = parameters.GetHeadPosition(); position;) {
    const TURLParam parameter = parameters.GetNext(position);
    CString name = parameter.m_strName;
    name.MakeLower();
    if (!seen.insert(name).second) continue;
    if (name == "to") to += (to.IsEmpty() ? "" : ",") + parameter.m_strValue;
    if (name == "cc") cc = parameter.m_strValue;
    if (name == "subject") mail.m_strSubject = parameter.m_strValue;
    if (name == "body") mail.m_strBody = parameter.m_strValue;
  }
  SplitList(to, ",", mail.m_lstTo);
  SplitList(cc, ",", mail.m_lstCc);
  return true;
}

CString decodeEscapes(const CString& text) {
  std::string bytes;
  for (int i = 0; i < text.GetLength(); ++i) {
    const char* const digits = text.GetString() + i + 1;
    if (text[i] == '%' && std::isxdigit(static_cast<unsigned char>(digits[0])) &&
        std::isxdigit(static_cast<unsigned char>(digits[1]))) {
      const char both[] = {digits[0], digits[1], 0};
      if (const long code = std::strtol(both, nullptr, 16)) bytes += static_cast<char>(code);
      i += 2;
    } else {
      bytes += text[i];
    }
  }
  return CString(platform::cleanUtf8(bytes));
}

CString decodeLines(const CString& text) {
  CString lines = decodeEscapes(text);
  lines.Replace("\r\n", "\n");
  lines.Replace("\r", "\n");
  lines.Replace("\n", "\r\n");
  return lines;
}
