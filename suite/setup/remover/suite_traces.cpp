/*
 * Takes away what the suite left outside its scripts: profiles, branding, default programs, file
 * types, dial-up settings and registry keys. The value Removal under versionKey carries the state
 * across a restart: noteRemoval sets it, and deleteSettings or withdrawRemoval clears it. After
 * the restart finishRemoval comes first, as it still needs the installed program and its script,
 * and deleteRemainder then clears the folder. Things that another program may have taken over are
 * changed only while they still bear the suite's mark.
 */
#include "suite/setup/remover/suite_traces.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/given_up_system.h"
#include "platform/messages/messages.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/programs.h"
#include "suite/basekit/programs/startup_programs.h"
#include "suite/basekit/registry/shared_keys.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/pathkit/file_system.h"
#include "suite/setup/remover/removal_steps.h"

using namespace basekit;

void deleteProfileFolders(const CString& installFolder) {
  if (!removal::isFolderOfItsOwn(installFolder)) return;
  for (const CString& name : subkeysOf(HKEY_LOCAL_MACHINE, CString(dialerKey) + "\\Profiles")) {
    // The names come from the registry and become paths for deleting a whole tree. An empty name
    // would mean the install folder itself and ".." its parent; both consist of nothing but dots
    // and blanks, so SpanIncluding returns them whole and they are refused.
    const bool isPlainName = name.FindOneOf("\\/:*?") < 0 && name.SpanIncluding(". ") != name;
    if (!isPlainName || !PathExists(pathJoin(installFolder, name))) continue;
    CFileSystem::DeleteOwnTree(pathJoin(installFolder, name));
  }
}

void removeBranding() {
  constexpr char title[] = "Window Title";
  CRegistry users;
  // HKEY_USERS shows the users whose registry is loaded at the moment, not only the current one.
  users.Connect(HKEY_USERS);
  for (const CString& user : subkeysOf(users)) {
    const CString key = user + "\\Software\\Microsoft\\Internet Explorer\\Main";
    if (readText(HKEY_USERS, key, title).Find("Quorvanta") >= 0)
      deleteValue(HKEY_USERS, key, title);
  }
  CString explorer = readText(HKEY_LOCAL_MACHINE, CString(appPathsKey) + "\\IEXPLORE.EXE", "");
  // Uppercase letters don't change the length, so the position also holds for the original path.
  // Zero or less means that there is no entry or no folder before the name.
  const int program = CString(explorer).MakeUpper().Find("\\IEXPLORE.EXE");
  if (program <= 0) return;
  explorer = pathJoin(explorer.Left(program), "SignUp");
  for (const LPCSTR picture :
       {"static38.bmp", "static22.bmp", "22x22 ie logo.bmp", "38x38 ie logo.bmp"})
    DeleteFile(pathJoin(explorer, picture));
}

void restoreFormerPrograms(const CString& installFolder) {
  constexpr std::pair<LPCSTR, LPCSTR> programs[] = {{"http", "PrevBrowser.reg"},
                                                    {"mailto", "PrevMailClnt.reg"}};
  char folder[MAX_PATH] = "";
  // The path goes to RegEdit without quotes, so the short form is needed to keep blanks out of it.
  if (!GetShortPathName(installFolder, folder, sizeof folder)) return;
  for (const auto& [scheme, script] : programs) {
    const CString key = CString("SOFTWARE\\Classes\\") + scheme + "\\shell\\open\\command";
    const CString command = readText(HKEY_LOCAL_MACHINE, key, "").MakeUpper();
    // If another program has become the default since, it stays, and the former one isn't brought
    // back over it.
    if (command.Find("BROWSER.EXE") < 0 || !FileExists(pathJoin(installFolder, script))) continue;
    // The scripts are deleted afterwards.
    CreateOHProcess(pathJoin(windowsFolder(), "RegEdit.exe"), "-s  " + pathJoin(folder, script),
                    TRUE);
  }
}

static void deleteIfEmpty(HKEY root, LPCSTR key) {
  CRegistry registry;
  if (!openKey(registry, root, key)) return;
  CString name, className;
  CRegistry::KeyValueTypes type{};
  DWORD size = 0;
  const bool hasKeys = registry.EnumerateKeys(0, name, className) != FALSE;
  // ERROR_MORE_DATA also proves that a value exists, only that it didn't fit. Without this test a
  // key that still holds something would be deleted.
  const bool hasValues = registry.EnumerateValues(0, name, type, nullptr, size) ||
                         registry.GetErrorCode() == ERROR_MORE_DATA;
  // Closed first, so that the key isn't held open by this function while it is deleted.
  registry.Disconnect();
  if (!hasKeys && !hasValues) QVARegDeleteKey(root, key);
}

// What the suite opened as the default program.
static void deleteFileTypes() {
  constexpr std::pair<LPCSTR, LPCSTR> types[] = {{".htm", "QuorvantaBrowser.Application"},
                                                 {".html", "QuorvantaBrowser.Application"},
                                                 {".mht", "QuorvantaBrowser.Application"},
                                                 {".mhtml", "QuorvantaBrowser.Application"},
                                                 {".eml", "Quorvanta Internet Mail Message"}};
  const CString classes = "SOFTWARE\\Classes\\";
  for (const auto& [extension, type] : types) {
    // An extension that another program has taken over keeps its type. The suite's own type goes
    // in either case, and since four extensions share one, later rounds may find it gone already.
    if (readText(HKEY_LOCAL_MACHINE, classes + extension, "") == type)
      deleteValue(HKEY_LOCAL_MACHINE, classes + extension, "");
    QVARegDeleteKey(HKEY_LOCAL_MACHINE, classes + type);
  }
  QVARegDeleteKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Clients\\Mail\\Quorvanta MailBox");
}

// Windows would ask for the suite's library whenever a program wants to go on line.
static void releaseDialUpEntries() {
  constexpr char entries[] = "RemoteAccess\\Profile";
  for (const CString& name : subkeysOf(HKEY_CURRENT_USER, entries)) {
    const CString key = CString(entries) + "\\" + name;
    const CString library = readText(HKEY_CURRENT_USER, key, "AutodialDllName");
    if (CString(library).MakeUpper().Find("\\DIALAUTO.DLL") < 0) continue;
    // The function's name belongs to the library, so both values go together. Entries that name a
    // different library aren't touched.
    for (const LPCSTR value : {"AutodialDllName", "AutodialFcnName"})
      deleteValue(HKEY_CURRENT_USER, key, value);
  }
}

bool deleteSettings() {
  CRegistryTransaction change;
  deleteFileTypes();
  releaseDialUpEntries();
  for (const LPCSTR program : {"dialhub.exe", "patchtray.exe"})  // they start at each log-on
    deleteValue(HKEY_LOCAL_MACHINE, windowsRunKey, program);
  for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE}) {
    QVARegDeleteKey(root, versionKey);
    // This key goes only if nothing else is left in it after versionKey has been deleted.
    deleteIfEmpty(root, suiteKey);
  }
  change.commitIfPossible();
  // The result tells only whether this last value was written. On false, Run ends without its
  // closing message and the restart.
  return writeValue(HKEY_CURRENT_USER, "Software\\Microsoft\\Internet Connection Wizard",
                    "Completed", DWORD{1});
}

static constexpr char underWay[] = "Removal";

// The number was written by an earlier run, so the values of the enumeration must keep their
// meaning.
RemovalUnderWay removalUnderWay() { return RemovalUnderWay(readNumber(versionKey, underWay)); }

void noteRemoval(RemovalUnderWay kind) {
  noteValue(HKEY_LOCAL_MACHINE, versionKey, underWay, static_cast<DWORD>(kind));
}

// Undoes both halves of the preparation: the note and the entry for the next start, whose name
// must be the one that goOnAfterRestart uses.
void withdrawRemoval() {
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, underWay);
  ResetRunOnce("OHUninstall");
}

// The installed program has the install engine beside it. Without it only the settings are left.
void finishRemoval(const CString& installFolder) {
  // No note means that the removal got as far as deleting the settings, and only the remaining
  // files are left to do.
  if (removalUnderWay() == RemovalUnderWay::none) return;
  // The started program finds the note and so continues without questions.
  if (!CreateOHProcess(pathJoin(installFolder, "REMOVER.EXE"),
                       "/U" + pathJoin(installFolder, "SETUP.CFG"), TRUE))
    deleteSettings();
}

void deleteRemainder(const CString& installFolder) {
  if (!removal::isFolderOfItsOwn(installFolder)) return;
  // Files are deleted by name only, so whatever else the user keeps in the folder survives.
  static constexpr LPCSTR files[] = {
      // Needed until the restart.
      "REMOVER.EXE", "STAGERUN.DLL", "BASEKIT.DLL", "SKINFRAME.DLL", "INSTALLDATA.DLL",
      "PATHKIT.DLL", "MFCPLUS.DLL", "PROFILESTORE.DLL", "MEDIAPLAY.DLL", "CIPHERKIT.DLL",
      "QUORVANTA.EXE", "MFC42.DLL", "SK001.DLL", "SK002.DLL", "SETUP.CFG", "SETUP.ILG",
      // Written by the programs.
      "DIALER.ILG", "RASEVENT.LOG", "PrevMailClnt.reg", "PrevBrowser.reg", "OHTRACE.LOG",
      "phones.txt", "phones.bak", "phonemsgs.txt", "phonemsgs.bak", "phonepref.txt",
      "phonepref.bak", "UserPhones.txt", "products.txt", "products.bak", "ccards.txt", "NOTIFY.AB",
      "REFUSED.TXT", "ABMAIL.TXT", "Blank.htm", "Outrider.htm", "Search.htm", "NavErr.htm",
      "NotCon.htm"};
  for (const LPCSTR file : files) DeleteFile(pathJoin(installFolder, file));
  // A program that was only just ending may have made them anew.
  for (const LPCSTR folder : {"Update", "Pagehold", "Toolbar"})
    CFileSystem::DeleteOwnTree(pathJoin(installFolder, folder));
  // RemoveDirectory takes only empty folders, so unlike the trees above these two stay if anything
  // is in them.
  for (const LPCSTR folder : {"Swiftway", "Aim"}) RemoveDirectory(pathJoin(installFolder, folder));
  // Succeeds only when the folder has become empty; otherwise it stays with what is in it.
  if (RemoveDirectory(installFolder)) platform::giveUpSystem();
}
