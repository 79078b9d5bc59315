/*
 * Holds the texts of a message file in one map for the whole process and notes in the registry
 * which text was shown for a pair of numbers. GetPopMessage loads the map on demand and replaces
 * tokens in its own copy of the text. A mutex guards the map, and the functions that touch it take
 * the lock themselves.
 */
#include "suite/accessbook/access_messages.h"

#include <mutex>

#include "platform/kernel/errors.h"
#include "suite/accessbook/text_file.h"
#include "suite/basekit/files/tokens.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char shownKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\PopMessages";

struct MessageCache {
  std::mutex lock;
  CMapStringToString texts;  // by id
} cache;

LONG readMessages(CMapStringToString& texts) {
  CStdioFile file;
  if (const LONG error = accessbook::openText(file, accessbook::installedPath("PhoneMsgs.txt")))
    return error;
  try {
    CString line;
    if (!file.ReadString(line)) return ERROR_INVALID_DATA;  // the header
    while (file.ReadString(line)) {
      const int separator = line.Find('|');
      // Splits at the first bar: "12|Call|now" gives id "12" and text "Call|now". Lines without a
      // bar are skipped.
      if (separator >= 0) texts.SetAt(line.Left(separator), line.Mid(separator + 1));
    }
  } catch (CFileException* exception) {
    return accessbook::reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

CString shownName(DWORD number, DWORD message) {
  CString name;
  name.Format("%lu,%lu", number, message);
  return name;
}

}  // namespace

LONG CachePopMessages(int reload) {
  std::lock_guard guard(cache.lock);
  // An empty map counts as not read, so a load that left nothing is tried again next time.
  if (!cache.texts.IsEmpty() && !reload) return ERROR_SUCCESS;
  cache.texts.RemoveAll();
  return readMessages(cache.texts);
}

LONG ResetPopMessagesCache() {
  std::lock_guard guard(cache.lock);
  cache.texts.RemoveAll();
  return ERROR_SUCCESS;
}

CString GetPopMessage(DWORD message, CMapStringToString* tokens) {
  CString id;
  id.Format("%lu", message);
  // Must come before the guard below, since std::mutex can't be locked twice by one thread. A
  // failed load shows up as a failed lookup.
  CachePopMessages(FALSE);
  CString text;
  {
    std::lock_guard guard(cache.lock);
    if (!cache.texts.Lookup(id, text)) return CString();
  }
  CMapStringToString escapes;
  escapes.SetAt("\\n", "\n");
  escapes.SetAt("\\t", "\t");
  ReplaceTokens(&escapes, text);
  if (tokens) ReplaceTokens(tokens, text);
  return text;
}

int GetDisplayedPopMessage(DWORD number, DWORD message, const char* text) {
  CString shown;
  return basekit::readValue(HKEY_LOCAL_MACHINE, shownKey, shownName(number, message), shown,
                            CRegistry::permissionRead) &&
         shown == (text ? text : "");
}

int SetDisplayedPopMessage(DWORD number, DWORD message, const char* text) {
  // There is one value for each pair, named like "7,12", so a new text replaces the former one.
  return basekit::writeValue(HKEY_LOCAL_MACHINE, shownKey, shownName(number, message),
                             CString(text));
}
