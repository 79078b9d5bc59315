/*
 * Starts the user's browser or mail program as registered with the system, and falls back step by
 * step when an entry leads nowhere. Registered commands are cut down to their program; a known
 * mail client then goes through startMailClient, which prefers a window that is already open.
 * After starting certain clients it runs a second helper, whose SendAndReceive waits for the new
 * window. The entry points LaunchBrowser and CheckMail show a message once their attempts have
 * failed.
 */
#include "suite/helperapp/launching.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/helperapp/client_window.h"
#include "suite/helperapp/registry_names.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/webprefs/browser.h"

namespace {

constexpr char appPathsKey[] = "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\App Paths\\";
constexpr char httpCommandKey[] = "SOFTWARE\\CLASSES\\http\\shell\\open\\command";
constexpr char mailtoCommandKey[] = "SOFTWARE\\CLASSES\\mailto\\shell\\open\\command";
constexpr char mailClientsKey[] = "SOFTWARE\\Clients\\Mail";
constexpr char netscapeFile[] = "NETSCAPE.EXE";

// The name is the one that client_window.cpp compares, so both tables must spell it alike. The
// arguments are added when the program is started.
struct KnownClient {
  LPCSTR file;
  LPCSTR name;  // null: its window needn't be found
  LPCSTR arguments;
  // False for Netscape too, which launchNetscapeMail looks up by its own route.
  bool isFoundByPath;  // among the system's application paths
};
constexpr KnownClient knownClients[] = {{"BROWSER.EXE", nullptr, " /o:mailbox /checkmail", false},
                                        {"NETSCP6.EXE", nullptr, " -mail", false},
                                        {"MSIMN.EXE", "OutlookExpress", "", true},
                                        {"OUTLOOK.EXE", "MicrosoftOutlook", "", true},
                                        {"EUDORA.EXE", "Eudora", "", true},
                                        {"EXCHNG32.EXE", "WindowsMessaging", "", true},
                                        {netscapeFile, "NetscapeMessenger", " -mail", false}};

// Finds the file name anywhere in the command, so full paths and trailing arguments do no harm.
// The result points into the constant table and stays valid; null means an unknown program.
const KnownClient* clientIn(const CString& command) {
  const CString upper = CString(command).MakeUpper();
  for (const KnownClient& client : knownClients)
    if (upper.Find(client.file) >= 0) return &client;
  return nullptr;
}

// Programs of the host have no extension.
CString programFromCommand(const CString& command) {
  constexpr int extension = 3;
  // MakeUpper changes its object, so it works on a copy and the result keeps its letter case. In
  // "C:\Mail\MSIMN.EXE /x" the word is found at 14, and the first 17 characters are the program.
  const int place = CString(command).MakeUpper().Find("EXE");
  if (place >= 0) return command.Left(place + extension);
  CString program = command;
  return PathSplitCommandLine(program, nullptr, TRUE) ? program : CString();
}

// Starts it when it isn't running, and has it send and receive.
bool startMailClient(const CString& program, const KnownClient& client) {
  const CString command = QuoteCommandPath(program) + client.arguments;
  // Without a window to look for, the program is started each time and its arguments alone ask for
  // the mail.
  if (!client.name) return StartProcess(command);
  const CString name(client.name);
  if (triggerClientWindow(name, FALSE)) return true;
  if (!StartProcess(command)) return false;
  // A new program has no window yet, so another helper process does the waiting and this one can
  // return. It gets an argument such as "EudoraSENDANDRECEIVE", which ParseParam takes apart. Its
  // own failure is ignored, since the mail program has started.
  if (name != "OutlookExpress" && name != "MicrosoftOutlook")
    StartProcess(QuoteCommandPath(GetHelperPath() + "\\helperapp.exe") + " " + name +
                 "SENDANDRECEIVE");
  return true;
}

// Keeps just the program of the registered command. An unknown one is started without arguments,
// as nothing is known of its options.
bool launchFromCommand(const CString& command) {
  const CString program = programFromCommand(command);
  if (program.IsEmpty()) return false;
  const KnownClient* const client = clientIn(program);
  return client ? startMailClient(program, *client) : StartProcess(QuoteCommandPath(program));
}

// For commands whose program couldn't be started as written: the file name is enough to look up
// its place among the application paths.
bool launchFromAppPaths(const CString& command) {
  const KnownClient* const client = clientIn(command);
  if (!client || !client->isFoundByPath) return false;
  const CString program = machineText(CString(appPathsKey) + client->file);
  return !program.IsEmpty() && startMailClient(program, *client);
}

bool launchNetscapeMail() {
  // Can't be null, because knownClients has a row for this very file.
  const KnownClient& netscape = *clientIn(netscapeFile);
  const CString program = machineText(CString(appPathsKey) + netscapeFile);
  if (!program.IsEmpty() && startMailClient(program, netscape)) return true;
  // Second choice when the application path is missing or fails: the folder that Netscape noted
  // for the current user.
  const CString folder =
      basekit::readText(HKEY_CURRENT_USER, "Software\\Netscape\\Netscape Navigator\\Main",
                        "Install Directory", CRegistry::permissionRead);
  return !folder.IsEmpty() && startMailClient(folder + "\\Program\\" + netscapeFile, netscape);
}

// Starts the program registered for http addresses without the rest of its command, so it opens
// with no address.
bool launchWebHandler() {
  const CString program = programFromCommand(machineText(httpCommandKey));
  return !program.IsEmpty() && StartProcess(QuoteCommandPath(program));
}

}  // namespace

bool StartProcess(const CString& command) {
  char expanded[MAX_PATH] = "";
  const DWORD length = ExpandEnvironmentStrings(command, expanded, sizeof expanded);
  // On success the length counts the closing null and so may equal the buffer's size; a larger
  // value is the size that would have been needed.
  if (length == 0 || length > sizeof expanded) return false;  // never a cut one
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, expanded, nullptr, nullptr, FALSE, NORMAL_PRIORITY_CLASS, nullptr,
                     nullptr, &startup, &process))
    return false;
  // Closing the handles doesn't end the process. Nobody waits for it, so true means that it was
  // started, not that its window is ready.
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return true;
}

bool LaunchBrowser(const CString& title) {
  if (launchWebHandler()) return true;
  // The account's own choice becomes the system's.
  if (const CString profile = CProfile::GetDefault(); CProfile().Load(profile) == 0) {
    CBrowser browser;
    browser.Load(profile);
    browser.MakeDefaultBrowser();
    if (launchWebHandler()) return true;
  }
  EMessageBox(nullptr,
              "Qvahelper was unable to launch your browser.\n\nPlease start your browser manually.",
              title, MB_OK | MB_ICONSTOP);
  return false;
}

bool CheckMail(const CString& title) {
  const CString handler = machineText(mailtoCommandKey);
  const bool isNetscape = CString(handler).MakeUpper().Find(netscapeFile) >= 0;
  // The order matters: the mailto handler comes first, then its application path, and Netscape's
  // own places only if the handler names it. The first success ends the search.
  if (launchFromCommand(handler) || launchFromAppPaths(handler) ||
      (isNetscape && launchNetscapeMail()))
    return true;
  // The key's own text names the default mail client, and the subkey of that name holds its
  // command. "Eudora" leads to "SOFTWARE\Clients\Mail\Eudora\shell\open\command".
  const CString name = machineText(mailClientsKey);
  const CString client =
      machineText(CString(mailClientsKey) + "\\" + name + "\\shell\\open\\command");
  // Here Netscape is tried whatever the entries say, as the last resort before the message.
  if (launchFromCommand(client) || launchFromAppPaths(client) || launchNetscapeMail()) return true;
  EMessageBox(nullptr,
              "Qvahelper was unable to launch your email program.\n\nPlease start your email "
              "program manually.",
              title, MB_OK | MB_ICONSTOP);
  return false;
}

void SendAndReceive(const CString& client) {
  constexpr int mostWaits = 20;
  constexpr DWORD pause = 3000;
  // Tries before it sleeps, so a window that is already there costs no wait. With 20 pauses of 3
  // seconds it makes up to 21 attempts within about a minute, then gives up without a message.
  for (int waits = 0; !triggerClientWindow(client, TRUE) && waits < mostWaits; ++waits)
    Sleep(pause);
}
