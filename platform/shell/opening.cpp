/*
 * Decides what a file name or an address stands for and starts the program for it. execute() is
 * the junction: addresses go to openAddress(), programs to start(), folders to the host, and
 * links, web shortcuts and documents to functions of their own; a link comes back to execute()
 * with its target. A Request travels along and is copied wherever a step changes it, so the mark
 * of an outside origin survives until isWanted() asks the person. For documents and common
 * addresses the registry's command comes first, and SE_ERR_NOASSOC is the sign to try the host's
 * opener. Results are plain numbers: `opened` or more is success, anything lower an error.
 */
#include "platform/shell/opening.h"

#include <spawn.h>
#include <unistd.h>

#include <QMimeDatabase>
#include <array>
#include <mutex>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/processes/command_line.h"
#include "platform/kernel/processes/process_object.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/profile.h"
#include "platform/kernel/system.h"
#include "platform/messages/messages.h"
#include "platform/shell/associations.h"
#include "platform/shell/host/host_places.h"
#include "platform/shell/host_settings.h"
#include "platform/shell/links.h"
#include "platform/shell/stranger_question.h"

namespace platform {
namespace {

using namespace shell;

// The smallest number above 32, the limit up to which ShellExecute() results are errors.
constexpr UINT opened = 33;
// A browser that isn't running yet may stay in the place of the program that opens it.
constexpr DWORD openingTime = 2000;

// --- The host's own programs ---

struct Opener {
  // Guards `open`, which setHostOpener() may replace while another thread opens something.
  std::mutex lock;
  HostOpener open;
  static Opener& instance() {
    // Never deleted, so it can still be used while other static objects are being destroyed at
    // exit.
    static Opener& opener = *new Opener;
    return opener;
  }
};

// True as soon as it has done its work or, when it goes on longer than that, has taken it over.
bool runOnHost(const char* program, const std::string& argument, DWORD patience) {
  // posix_spawnp() wants writable texts, hence the copies. An empty argument becomes the null that
  // ends the list, so the program gets no argument at all rather than an empty one.
  std::string name = program, text = argument;
  char* arguments[] = {name.data(), argument.empty() ? nullptr : text.data(), nullptr};
  pid_t id = 0;
  if (posix_spawnp(&id, program, nullptr, nullptr, arguments, environ) != 0) return false;
  const HANDLE process = addObject(ProcessObject::watchChild(static_cast<DWORD>(id)));
  // Stays 0 when the wait runs out, which makes a program that is still running count as success.
  // One that ends in time with another code, such as 3, makes the result false.
  DWORD exitCode = 0;
  if (WaitForSingleObject(process, patience) == WAIT_OBJECT_0)
    GetExitCodeProcess(process, &exitCode);
  CloseHandle(process);
  return exitCode == 0;
}

bool openOnHost(const std::string& addressOrFile) {
  // The opener is copied under the lock and called after it is released. Otherwise a slow opener
  // would block other threads, and one that calls setHostOpener() would wait for itself.
  HostOpener opener;
  {
    Opener& own = Opener::instance();
    std::lock_guard guard(own.lock);
    opener = own.open;
  }
  return opener ? opener(addressOrFile) : runOnHost("xdg-open", addressOrFile, openingTime);
}

// --- Starting what was found ---

UINT failure(DWORD error) {
  // Squeezes Win32 errors into the range below `opened`, since a larger number would read as
  // success: ERROR_BAD_EXE_FORMAT (193) becomes 11, and an error such as 1155, which has no case
  // here, becomes SE_ERR_ACCESSDENIED (5).
  switch (error) {
    case ERROR_FILE_NOT_FOUND:
    case ERROR_PATH_NOT_FOUND:
    case ERROR_ACCESS_DENIED:
      return error;
    case ERROR_BAD_EXE_FORMAT:
      return ERROR_BAD_FORMAT;
    case ERROR_SHARING_VIOLATION:
      return SE_ERR_SHARE;
    default:
      return error < opened ? error : SE_ERR_ACCESSDENIED;
  }
}

UINT start(const std::string& program, const std::string& arguments, const std::string& folder,
           int show) {
  // The quoted program comes first, as programs expect of their command line. The path is also
  // passed to CreateProcess() on its own, so the file to run isn't guessed from the command line.
  std::string commandLine = quoteArgument(program);
  // Adds a blank only where the arguments don't bring one: "/p" and " /p" give the same command
  // line.
  if (!arguments.empty()) commandLine += (arguments.starts_with(' ') ? "" : " ") + arguments;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  startup.dwFlags = STARTF_USESHOWWINDOW;
  startup.wShowWindow = static_cast<WORD>(show);
  PROCESS_INFORMATION process{};
  if (!CreateProcess(program.c_str(), commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr,
                     folder.empty() ? nullptr : folder.c_str(), &startup, &process))
    return failure(GetLastError());
  // Closing the handles doesn't end the process; nobody here waits for it.
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return opened;
}

// Only ".exe" files are started directly. Other kinds that run code, such as ".bat", go through
// the command of their class.
bool isProgram(const std::string& file) { return lowerCase(file).ends_with(".exe"); }

struct Request {
  HWND owner;
  std::string verb;
  std::string file;
  std::string parameters = {};
  std::string folder = {};
  int show = 1;
  // The file or address that somebody else has sent and that led here; empty: there is none.
  std::string stranger = {};
};

UINT execute(const Request& request, int depth);

// What was sent to the person runs no program that he doesn't want. Who wants it vouches for the
// file. Every road to a program comes by here.
bool isWanted(const Request& request) {
  // Without an outside origin there is no question.
  if (request.stranger.empty()) return true;
  if (!confirmStranger(request.owner, request.stranger)) return false;
  // A yes is recorded on the file itself; an address has no file to record it on.
  if (isFile(request.stranger)) trustFile(hostPath(request.stranger));
  return true;
}
constexpr UINT declined = opened;  // by the person himself: nobody need tell him

UINT openLink(const Request& request, int depth) {
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> linkFile;
  char target[MAX_PATH] = "", arguments[1024] = "", folder[MAX_PATH] = "";
  // Ends links that lead to each other in a circle. Depths 0 to 8 are followed, so a chain of nine
  // links works and a tenth gives SE_ERR_FNF. Resolve() runs before GetPath() below, so a target
  // found beside the link is used; without SLR_UPDATE the link file isn't rewritten.
  if (depth > 8 || FAILED(link.CoCreateInstance(CLSID_ShellLink)) ||
      FAILED(link.QueryInterface(&linkFile)) ||
      FAILED(linkFile->Load(CComBSTR(request.file.c_str()), 0)) ||
      FAILED(link->Resolve(nullptr, SLR_NO_UI)))
    return SE_ERR_FNF;
  // The copy keeps owner, verb and above all `stranger`: a link from outside makes its target ask,
  // even if the target itself is local.
  Request inner = request;
  link->GetPath(target, sizeof target, nullptr, 0);
  link->GetArguments(arguments, sizeof arguments);
  link->GetWorkingDirectory(folder, sizeof folder);
  int show = SW_SHOWNORMAL;
  link->GetShowCmd(&show);
  // The link's window state wins only if it isn't the normal one; otherwise the caller's stays.
  if (show != SW_SHOWNORMAL) inner.show = show;
  inner.file = target;
  inner.parameters = arguments;
  // The link's own arguments come first: "/a" in the link and "b.txt" from the caller give "/a
  // b.txt". With none in the link the text begins with a blank, which start() doesn't double.
  if (!request.parameters.empty()) inner.parameters += " " + request.parameters;
  if (*folder) inner.folder = folder;
  return execute(inner, depth + 1);
}

// `mayRunIt`: the class is one of files or addresses that have the program do what they say.
UINT openByClass(const Request& request, const std::string& className, bool mayRunIt) {
  const std::string command = commandOf(className, request.verb);
  if (command.empty()) return SE_ERR_NOASSOC;
  const Command found = splitCommand(command);
  if (found.program.empty()) return SE_ERR_NOASSOC;
  // Asked only once a command has been found, so nobody has to decide about something that can't
  // be opened anyway.
  if (mayRunIt && !isWanted(request)) return declined;
  // The file goes into the command's arguments; the request's own parameters are not passed on to
  // a document's program.
  return start(found.program, argumentsFor(found.arguments, request.file), request.folder,
               request.show);
}

UINT openAddress(const Request& request, const std::string& scheme) {
  static constexpr std::array common = {"http", "https", "ftp", "mailto"};
  const bool isCommon = std::find(common.begin(), common.end(), scheme) != common.end();
  if (!isCommon && !isScheme(scheme)) return SE_ERR_NOASSOC;
  // The four common schemes open without a question. Others may have their program act on the
  // address, so they count as able to run it.
  const UINT result = openByClass(request, scheme, !isCommon);
  if (result != SE_ERR_NOASSOC) return result;
  // Only the common schemes fall back to the host. For others a missing command is final.
  return isCommon && openOnHost(request.file) ? opened : SE_ERR_NOASSOC;
}

// A file that only names a web address.
UINT openShortcutToWeb(const Request& request) {
  char address[2048] = "";
  GetPrivateProfileString("InternetShortcut", "URL", "", address, sizeof address,
                          request.file.c_str());
  Request inner = request;
  inner.file = address;
  const std::string scheme = schemeOf(inner.file);
  // The address goes to openAddress() and not back to execute(), so a value without a scheme is
  // refused instead of being looked up as a file.
  return scheme.empty() ? SE_ERR_NOASSOC : openAddress(inner, scheme);
}

UINT openDocument(const Request& request) {
  const bool isCode = opensAsCode(request.file);
  const UINT result = openByClass(request, fileClassOf(request.file), isCode);
  // Files that can run code never reach the host's opener, which might run them: "setup.sh"
  // without a command of its class ends here with SE_ERR_NOASSOC.
  if (result != SE_ERR_NOASSOC || isCode) return result;
  const std::string host = hostPath(request.file);
  if (lowerCase(request.verb) == "print")
    return runOnHost("lp", host, INFINITE) ? opened : SE_ERR_NOASSOC;
  // `lp` above is waited for without limit, as its exit code tells whether the job was accepted;
  // the opener here gets only a short time.
  return openOnHost(host) ? opened : SE_ERR_NOASSOC;
}

// The current folder holds documents that are named without theirs, but no programs.
bool isInCurrentFolder(const Request& request) {
  // True for "tool.exe" without a folder; false for "sub\tool.exe" or "C:tool.exe", which say
  // where to look.
  return request.folder.empty() && request.file.find_first_of("\\/:") == std::string::npos;
}

std::string fullPathFrom(const std::string& folder, const std::string& file) {
  // A drive colon or a leading backslash makes the path independent of `folder`: "a.txt" with
  // "C:\docs" gives "C:\docs\a.txt", while "D:\a.txt" stays. Without a folder, GetFullPathName()
  // completes the name from the current one.
  const bool relative = file.find(':') == std::string::npos && !file.starts_with('\\');
  const std::string name = relative && !folder.empty() ? folder + "\\" + file : file;
  char path[MAX_PATH] = "";
  const DWORD length = GetFullPathName(name.c_str(), sizeof path, path, nullptr);
  // When the buffer is too small GetFullPathName() returns the size it needs, so a length beyond
  // the buffer means `path` is unusable and the plain name is taken.
  return length > 0 && length < sizeof path ? path : name;
}

UINT execute(const Request& request, int depth) {
  const std::string scheme = schemeOf(request.file);
  if (scheme == "file") return SE_ERR_NOASSOC;  // callers that mean a file name its path
  if (!scheme.empty()) return openAddress(request, scheme);

  Request file = request;
  file.file = fullPathFrom(request.folder, request.file);
  const DWORD attributes = GetFileAttributes(file.file.c_str());
  const bool isMissing = attributes == INVALID_FILE_ATTRIBUTES;
  // Read at once, before later calls can change it. The other value serves names that do exist in
  // the current folder but are searched for all the same.
  const DWORD error = isMissing ? GetLastError() : ERROR_FILE_NOT_FOUND;
  // A bare name that would run code isn't taken from the current folder just because it lies
  // there. "tool.exe" goes to findProgramFile() as the caller wrote it, and if that finds nothing
  // the result is ERROR_FILE_NOT_FOUND.
  const bool isSearched = isMissing || (isInCurrentFolder(request) && opensAsCode(file.file));
  if (isSearched) file.file = findProgramFile(request.file, request.folder);
  if (file.file.empty()) return failure(error);
  // The first outside file in a chain stays the one that is asked about: for a link that was sent,
  // the question names the link and not its target.
  if (file.stranger.empty() && isFromOutside(hostPath(file.file))) file.stranger = file.file;
  if (isSearched || isProgram(file.file))
    return isWanted(file) ? start(file.file, request.parameters, request.folder, request.show)
                          : declined;
  // `attributes` belongs to the name before any search. It may be used here because searched names
  // have all returned above.
  if (attributes & FILE_ATTRIBUTE_DIRECTORY)
    return openOnHost(hostPath(file.file)) ? opened : SE_ERR_NOASSOC;
  if (lowerCase(file.file).ends_with(".lnk")) return openLink(file, depth);
  if (lowerCase(file.file).ends_with(".url")) return openShortcutToWeb(file);
  return openDocument(file);
}

std::string textOf(LPCSTR text) { return text ? text : ""; }

// Where the name tells nothing, hosts go by the content: "invoice" may be a program, too.
bool hostRuns(const std::string& hostFile) {
  static constexpr std::array kinds = {"application/x-executable",
                                       "application/x-sharedlib",
                                       "application/x-pie-executable",
                                       "application/x-desktop",
                                       "application/x-ms-dos-executable",
                                       "application/x-msdownload",
                                       "application/x-dosexec",
                                       "application/vnd.microsoft.portable-executable",
                                       "application/x-msi",
                                       "application/x-ms-shortcut",
                                       "application/x-java-archive",
                                       "application/java-archive",
                                       "application/x-java-jnlp-file",
                                       "application/vnd.appimage",
                                       "application/x-iso9660-appimage"};
  const QString kind = QMimeDatabase().mimeTypeForFile(QString::fromStdString(hostFile)).name();
  // Compares the exact type name. A type that merely derives from a listed one doesn't match and
  // needs its own entry.
  return std::any_of(kinds.begin(), kinds.end(), [&](const char* each) { return kind == each; });
}

}  // namespace

bool opensAsCode(const std::string& file) {
  static constexpr std::array kinds = {
      ".exe", ".com", ".bat", ".cmd",  ".pif", ".scr", ".vbs", ".vbe", ".js",      ".jse",
      ".wsf", ".wsh", ".hta", ".reg",  ".msi", ".cpl", ".dll", ".jar", ".desktop", ".appimage",
      ".run", ".sh",  ".lnk", ".bash", ".py",  ".pl",  ".rb",  ".deb", ".rpm"};
  // Dots and blanks at the end of a name don't count.
  const std::string name = lowerCase(file.substr(0, file.find_last_not_of(" .") + 1));
  // The name is enough for a bare extension or a file that doesn't exist. The content is examined
  // only when the name shows nothing and the file is there.
  return std::any_of(kinds.begin(), kinds.end(),
                     [&](const char* kind) { return name.ends_with(kind); }) ||
         (isFile(file) && hostRuns(hostPath(file)));
}

bool openStrangersAddress(HWND owner, const std::string& address) {
  const std::string scheme = schemeOf(address);
  // The address is its own `stranger`, so openByClass() asks before a scheme outside the common
  // four starts a program. A no from the person still gives true, because `declined` equals
  // `opened`.
  const Request request{.owner = owner, .verb = "open", .file = address, .stranger = address};
  return !scheme.empty() && openAddress(request, scheme) >= opened;
}

bool openPrinterSetup() {
  // The next candidate is tried only if the one before can't be started or soon ends with an
  // error. A window that stays open past `openingTime` counts as success and stops the row.
  return runOnHost("system-config-printer", "", openingTime) ||
         runOnHost("gnome-control-center", "printers", openingTime);
}

bool openNetworkSetup() {
  return runOnHost("nm-connection-editor", "", openingTime) ||
         runOnHost("systemsettings", "kcm_networkmanagement", openingTime) ||
         runOnHost("gnome-control-center", "network", openingTime);
}

void setHostOpener(HostOpener opener) {
  Opener& own = Opener::instance();
  std::lock_guard guard(own.lock);
  // An empty function brings back `xdg-open`, which openOnHost() uses when none is set.
  own.open = std::move(opener);
}

}  // namespace platform

using namespace platform;

HINSTANCE ShellExecute(HWND owner, LPCSTR verb, LPCSTR file, LPCSTR parameters, LPCSTR folder,
                       int show) {
  std::string name = textOf(file);
  // Takes off one pair of enclosing quotes, as callers often quote paths with blanks. A null or
  // empty name ends as SE_ERR_FNF.
  if (name.size() > 1 && name.front() == '"' && name.back() == '"')
    name = name.substr(1, name.size() - 2);
  if (name.empty()) return HINSTANCE(SE_ERR_FNF);
  // The HINSTANCE is only a number in the form of a handle; compare it with 32 and don't use it as
  // a module.
  return HINSTANCE(
      execute({owner, textOf(verb), name, textOf(parameters), textOf(folder), show}, 0));
}

HINSTANCE FindExecutable(LPCSTR file, LPCSTR folder, LPSTR result) {
  *result = '\0';
  const std::string path = fullPathFrom(textOf(folder), textOf(file));
  if (!isFile(path)) return HINSTANCE(SE_ERR_FNF);
  // A program is its own answer; for other files it is the program in the "open" command of their
  // class.
  const std::string program =
      isProgram(path) ? path : splitCommand(commandOf(fileClassOf(path), "open")).program;
  // A path that doesn't fit is refused rather than cut, since a cut path would name a different
  // file.
  if (program.empty() || program.size() >= MAX_PATH) return HINSTANCE(SE_ERR_NOASSOC);
  lstrcpyn(result, program.c_str(), MAX_PATH);
  return HINSTANCE(opened);
}

void SHChangeNotify(LONG event, UINT, LPCVOID, LPCVOID) {
  // Other events are ignored. After a change of associations the host's places are refreshed
  // before the windows hear of it, and posting doesn't wait for them to react.
  if (!(event & SHCNE_ASSOCCHANGED)) return;
  fillHostPlaces();
  PostMessage(HWND_BROADCAST, WM_SETTINGCHANGE, 0, 0);
}
