/*
 * Turns an error code and the server's last reply into at most one message box.
 * ReportInternetError sorts by the code: some ends are silent, time-outs and refused logins have
 * texts of their own, and an extended error goes to reportReply, which reads the FTP reply codes.
 * What is left is looked up in a table and then in the system's messages. The result is false only
 * when reportReply finds that the reply was no error.
 */
#include "suite/sitedrop/engine/ftp_errors.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <iterator>

#include "platform/internet/internet_errors.h"
#include "suite/basekit/basekit.h"
#include "suite/sitedrop/engine/ftp_site.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char errorCaption[] = "Error";

const struct {
  DWORD error;
  const char* text;
} texts[] = {
    {ERROR_INTERNET_OUT_OF_HANDLES, "(Out of internet handles)"},
    {ERROR_INTERNET_INTERNAL_ERROR, "(Internal internet error)"},
    {ERROR_INTERNET_INVALID_URL, "(Invalid URL)"},
    {ERROR_INTERNET_UNRECOGNIZED_SCHEME, "(Unrecognized scheme)"},
    {ERROR_INTERNET_PROTOCOL_NOT_FOUND, "(Protocol not found)"},
    {ERROR_INTERNET_INVALID_OPTION, "(Invalid operation)"},
    {ERROR_INTERNET_SHUTDOWN, "(Internet shut down)"},
    {ERROR_INTERNET_INVALID_OPERATION, "(Invalid operation)"},
    {ERROR_INTERNET_REQUEST_PENDING, "(Request pending)"},
    {ERROR_INTERNET_INCORRECT_FORMAT, "(Incorrect format)"},
    {ERROR_INTERNET_ITEM_NOT_FOUND, "(Internet item not found)"},
};

// An empty text opens no box, for instance when the system has no message for an error.
void show(const CString& text, const char* caption = errorCaption) {
  if (!text.IsEmpty()) EMessageBox(text, caption, MB_OK | MB_ICONEXCLAMATION);
}

void show(UINT format, const CString& name) {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(static_cast<int>(format))), name.GetString());
  show(text);
}

// What the server said, without the numbers that are for programs.  Of some answers only the lines
// with a certain number count.
CString wordsOf(CString reply, const char* number = "") {
  reply.Replace("/webdocs/", "/");
  CStringArray lines;
  StringToStringArray(reply, lines, '\n');
  CString words;
  for (CString line : lines) {
    line.TrimRight();
    if (line.Find(number) != 0) continue;
    // Exactly three digits at the start count as a reply code, which goes together with the
    // character behind it: "550 No access" and "550-No access" both become "No access", while
    // "2024 files" stays whole.
    const bool isNumbered =
        line.GetLength() > 4 && line.SpanIncluding("0123456789").GetLength() == 3;
    words += (words.IsEmpty() ? "" : "\n") + (isNumbered ? line.Mid(4) : line);
  }
  return words;
}

// Whether every server takes the name.
bool isPlain(const CString& name) {
  // The test below 128 comes first, so accented letters fail whatever the locale says of them. The
  // unsigned type keeps the argument of isalnum in its valid range.
  return std::all_of(name.GetString(), name.GetString() + name.GetLength(), [](unsigned char each) {
    return each < 128 && (std::isalnum(each) || std::strchr("-_.", each));
  });
}

bool reportReply(CString reply, const CFtpSite* site) {
  const CString path = site ? site->m_strCurrentFile : CString();
  const CString file = GetLastPathPart(path, '\\');
  // Only a local path has a backslash to be cut at: "C:\web\a.htm" becomes "a.htm" and counts as a
  // file being sent, while "/web/a.htm" stays whole and doesn't.
  const bool isSent = file != path;
  const BOOL makesFolder = site && site->m_bMakesFolder;
  reply.TrimRight();
  const auto has = [&](const char* text) { return reply.Find(text) >= 0; };
  const auto answers = [&](const char* code) {
    // The line break put in front lets the first line match like the others. A code counts only
    // where a line begins: "550 Limit 421" answers "550" but not "421".
    return ("\n" + reply).Find(CString("\n") + code) >= 0;
  };
  // The order of the tests matters, as 550 has several meanings. For a file being sent it means
  // that the server can't write, unless the text says "exists". Further down it stands for a
  // folder that exists already, or for one that MakeFolder could not make.
  const bool isRefused = isSent && (answers("451") || (answers("550") && !has("exists")));
  if (isRefused || answers("452") || answers("552") || (answers("553") && isPlain(file))) {
    show(IDS_SERVER_CANNOT_WRITE, file);
  } else if (answers("553")) {
    show(IDS_INVALID_CHARACTERS, file);
  } else if (answers("421")) {
    show(wordsOf(reply, "421"));
  } else if (answers("200")) {
    show("File could not be copied.\nAccess is denied!");
  } else if ((answers("550") || answers("521")) && has("exists")) {
    show(IDS_FOLDER_EXISTS, file);
  } else if (answers("550") && makesFolder) {
    show(IDS_CANNOT_MAKE_FOLDER, file);
  } else if (answers("220")) {
    // 220 is the greeting of a server that is ready, so nothing is shown and the caller learns
    // that there was no error.
    return false;
  } else {
    const CString words = wordsOf(reply);
    // The file is named in front only if the server's own words don't contain it.
    show((words.Find(file) < 0 ? file + ": " : CString()) + words);
  }
  return true;
}

CString systemText(DWORD error) {
  char text[512] = "";
  // WinINet keeps its messages in its own module, so that is searched as well as the system.
  // Inserts are ignored because no arguments are passed for them. If nothing is found, the text
  // stays empty.
  FormatMessage(
      FORMAT_MESSAGE_FROM_HMODULE | FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS,
      GetModuleHandle("WININET.DLL"), error, 0, text, sizeof text, nullptr);
  return text;
}

}  // namespace

bool ReportInternetError(DWORD error, const char* reply, CFtpSite* site) {
  switch (error) {
    // Success, a cancelled operation and a reset connection are passed over without a message.
    case 0:
    case ERROR_INTERNET_OPERATION_CANCELLED:
    case ERROR_INTERNET_CONNECTION_RESET:
      return true;
    case ERROR_INTERNET_TIMEOUT:
      show(
          "The server did not respond to the requested operation within the time out period.\n"
          "The server may be busy or temporarily out of service,\n"
          "please check your connection and try again.");
      return true;
    case ERROR_INTERNET_EXTENDED_ERROR:
      return reportReply(reply, site);
    case ERROR_INTERNET_INCORRECT_USER_NAME:
    case ERROR_INTERNET_INCORRECT_PASSWORD:
      show(CString(MAKEINTRESOURCE(IDS_LOGIN_INCORRECT)),
           CString(MAKEINTRESOURCE(IDS_CONNECTION_FAILED)));
      return true;
    default:
      break;
  }
  for (const auto& each : texts) {
    if (each.error != error) continue;
    show(CString("Requested operation could not be completed. ") + each.text);
    return true;
  }
  show(systemText(error));
  return true;
}
