/*
 * Reads, cleans and quotes the text of a command line. Parsed parameters set the fields of
 * CCmdLineInfo, while findTemplateWish searches a raw line; both leave it to wishOf to tell a
 * number from a name. The other functions work on the text alone and keep no state between calls.
 */
#include "suite/browser/command_line.h"

#include <sstream>

namespace {

// "550" gives the number 550 and "Mail" a name. "0" counts as a name too, because the number 0
// means that there is none.
TemplateWish wishOf(const CString& text) {
  const bool isNumber = !text.IsEmpty() && text.SpanIncluding("0123456789") == text;
  const UINT number = isNumber ? static_cast<UINT>(std::strtoul(text, nullptr, 10)) : 0;
  return number ? TemplateWish{number, {}} : TemplateWish{0, text};
}

std::vector<CString> wordsOf(const CString& text) {
  std::istringstream stream(text.GetString());
  std::vector<CString> words;
  for (std::string word; stream >> word;) words.emplace_back(word.c_str());
  return words;
}

bool isStartSwitch(const CString& word, bool isFirst) {
  return word.CompareNoCase("/F") == 0 ||
         (isFirst && CString(word).TrimLeft("/-").CompareNoCase("debug") == 0);
}

}  // namespace

void CCmdLineInfo::ParseParam(LPCSTR parameter, BOOL isFlag, BOOL) {
  const CString text(parameter);
  if (text.CompareNoCase("debug") == 0) m_bDebug = TRUE;  // also as a plain word
  if (!isFlag) return;
  if (text.CompareNoCase("F") == 0) m_bForSettings = TRUE;
  // A bare "o:" names nothing and leaves m_bTemplate as it was.
  if (text.Left(2).CompareNoCase("o:") != 0 || text.GetLength() == 2) return;
  m_bTemplate = TRUE;
  const TemplateWish wish = wishOf(text.Mid(2));
  m_nTemplate = wish.number;
  m_strTemplate = wish.name;
}

TemplateWish findTemplateWish(const CString& commandLine) {
  for (CString word : wordsOf(commandLine)) {
    // The slash is optional here: "o:550" is found as well as "/o:550".
    if (word[0] == '/') word = word.Mid(1);
    if (word.Left(2).CompareNoCase("o:") == 0 && word.GetLength() > 2) return wishOf(word.Mid(2));
  }
  return {};
}

CString withoutStartSwitches(const CString& commandLine) {
  // Blanks elsewhere may belong to a file's name, so the rest stays as it is.
  CString rest = commandLine;
  // After a deletion `start` stays, so the next word moves into its place and may count as the
  // first: "debug /F C:\My File.txt" loses both words in front. A blank gives an empty word, and
  // the minimum length of 1 steps over it.
  for (int start = 0; start < rest.GetLength();) {
    const CString word = rest.Mid(start).SpanExcluding(" ");
    const int length = std::max(word.GetLength(), 1);
    if (isStartSwitch(word, start == 0)) {
      rest.Delete(start, length + 1);
    } else {
      start += length;
    }
  }
  return rest.Trim();
}

CString trimArgument(CString text) {
  text.TrimLeft();
  text.TrimRight();
  // Quotes go after the blanks outside them, so blanks inside the quotes are kept.
  text.TrimLeft('"');
  text.TrimRight('"');
  return text;
}

CString quoteCommandLine(const CString& commandLine) {
  const int length = commandLine.GetLength();
  if (length == 0) return commandLine;
  const int second = commandLine.Find('"', 1);
  if (length > 1 && commandLine[0] == '"' && second == length - 1) return commandLine;
  if (length == 1 && commandLine[0] != '"') return commandLine;

  // Before a quote, backslashes count double.
  CString quoted = "\"";
  int backslashes = 0;
  for (const char letter : commandLine.view()) {
    // Doubles the backslashes just written and adds one for the quote itself: one backslash and a
    // quote become three backslashes and a quote.
    if (letter == '"') quoted += CString('\\', backslashes + 1);
    quoted += letter;
    backslashes = letter == '\\' ? backslashes + 1 : 0;
  }
  // Backslashes at the end are doubled too, or the last one would escape the closing quote.
  return quoted + CString('\\', backslashes) + '"';
}
