#include "suite/pathkit/string_parser.h"

#include "platform/kernel/letters.h"
#include "suite/pathkit/text_buffer.h"

using pathkit::viewOf;

BOOL CStringParser::GetDDEOpenCommand(const char* command, char* out, int size) {
  if (!out || size <= 0) return FALSE;
  *out = '\0';
  constexpr std::string_view beginning = "[open(\"";
  std::string_view text = viewOf(command);
  const std::size_t found = platform::lowerCase(text).find(beginning);
  if (found == std::string::npos) return FALSE;
  text.remove_prefix(found + beginning.size());
  pathkit::fill(out, text.substr(0, text.find("\")]")), static_cast<std::size_t>(size));
  return TRUE;
}

void CStringParser::TrimLeft(CString& text, char c) {
  if (!text.IsEmpty() && text[0] == c) text.Delete(0);
}

void CStringParser::TrimRight(CString& text, char c) {
  const int last = text.GetLength() - 1;
  if (last >= 0 && text[last] == c) text.Delete(last);
}

int CStringParser::ReplaceToken(char* text, const char* token, const char* replacement) {
  CString result = text;
  const int count = ReplaceToken(result, token, replacement);
  if (count > 0) std::memcpy(text, result.GetString(), result.view().size() + 1);
  return count;
}

int CStringParser::ReplaceToken(CString& text, const char* token, const char* replacement) {
  return viewOf(token).empty() ? 0 : text.Replace(token, replacement ? replacement : "");
}

int CStringParser::RemoveToken(char* text, const char* token) {
  return ReplaceToken(text, token, "");
}
