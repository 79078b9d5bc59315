/*
 * Clears away what an earlier installation left and carries its links and accounts over; it also
 * lists the connections that are up. reconfigurePreviousGeneration deletes old shortcuts, turns
 * toolbar entries into link files and runs a script if there was an installation.
 * ConvertOldAccounts works separately: it saves a profile for each usable address under the old
 * accounts key, then sets a flag there that makes later calls return early.
 */
#include "suite/enrollwiz/previous/previous_generation.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/connclient/connclient.h"
#include "suite/enrollwiz/previous/install_engine.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"

namespace {

constexpr char toolBarKey[] = "SOFTWARE\\Quorvanta Network\\ToolBar";
constexpr char accountsKey[] = "SOFTWARE\\Quorvanta Network\\OpenHarbour\\Accounts";
constexpr char accountsConverted[] = "AccountsConverted";

void removeShortcuts() {
  constexpr const char* shortcuts[] = {
      "Registration and Utilities.lnk", "Quorvanta Dialer.lnk",
      "Connect to Quorvanta.lnk",       "Quorvanta ToolBar.lnk",
      "Quorvanta Support Wizard.lnk",   "Quorvanta Internet Room Setup.lnk"};
  CSetupData setup;
  setup.Init();
  setup.RefreshTokens();
  for (const char* const token : {"{DESKTOP}", "{STARTUP}", "{START_MENU}"}) {
    CString folder;
    if (!setup.GetTokens()->Lookup(token, folder) || folder.IsEmpty()) continue;
    // On the desktop and in the startup folder the links lie directly in the folder, but in the
    // Start menu they have a folder of their own.
    if (CString(token) == "{START_MENU}") QvaPathAppend(folder, "Programs\\Quorvanta");
    for (const char* const name : shortcuts) {
      CString file = folder;
      QvaPathAppend(file, name);
      if (!FileExists(file)) continue;
      // DeleteFile refuses a read-only file, so the attributes are cleared first.
      SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
      DeleteFile(file);
    }
  }
}

// Takes a copy to put in capitals, so that case doesn't matter. The name may stand anywhere in the
// entry, even among the arguments.
bool startsOldProgram(CString link) {
  link.MakeUpper();
  return std::ranges::any_of(
      std::initializer_list<const char*>{"ACCESS.EXE", "OHDIAL.EXE", "TOOLBAR.EXE", "OHSUPWIZ.EXE",
                                         "QVIRAPP.EXE"},
      [&](const char* name) { return link.Find(name) >= 0; });
}

// "?,name,target and arguments,working folder,icon index"
void makeToolBarLink(const CString& description) {
  // "?,Mail,C:\M\mail.exe -n,C:\M,2" makes Mail.lnk, which starts C:\M\mail.exe with -n in C:\M
  // and shows icon 2. The first field is not used.
  CStringArray fields;
  StringToStringArray(description, fields, ',');
  if (fields.GetSize() < 2) return;
  // Fields missing at the end count as empty, which makes the icon index 0.
  const auto field = [&](int index) {
    return index < fields.GetSize() ? fields[index] : CString();
  };
  // A name that leads elsewhere is none.
  if (field(1).IsEmpty() || field(1).FindOneOf("\\/:") >= 0) return;
  CString link = GetInstallDir();
  QvaPathAppend(link, "Toolbar");
  CreateDirectoryPath(link);
  QvaPathAppend(link, field(1) + ".lnk");
  const auto [target, arguments] = splitLinkTarget(field(2));
  // The program itself is still in the Start menu.
  static_cast<void>(
      CShellLink().Create(target, link, nullptr, arguments, field(3), std::atoi(field(4))));
}

void takeOverToolBar() {
  CRegistry toolBar;
  if (!basekit::openKey(toolBar, HKEY_CURRENT_USER, toolBarKey)) return;
  for (int number = 0;; ++number) {
    CString name, link;
    name.Format("Link%d", number);
    // Entries are numbered from Link0 without gaps; the first number that is missing ends the
    // list.
    if (!toolBar.GetValue(name, link)) return;
    if (!startsOldProgram(link)) makeToolBarLink(link);
  }
}

void runOldScript() {
  CString installed;
  // Only tells whether there was an installation; the folder itself is not used.
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, basekit::suiteKey, "InstallDir", installed)) return;
  CSetupData setup;
  setup.Init();
  CString script = setup.GetSourceDir();
  QvaPathAppend(script, "Access\\OLDOH.CFG");
  constexpr int quietly = 12;  // keeps newer files, shows no progress
  if (FileExists(script)) InstallEngine().Install(HWND(), script, quietly);
}

CString addressOf(const CString& account) {
  const CString key = CString(accountsKey) + "\\" + account;
  const auto text = [&](const char* name) {
    return basekit::readText(HKEY_CURRENT_USER, key, name);
  };
  const CString address = text("EmailAddress");
  if (!address.IsEmpty()) return address;
  const CString user = text("Username"), domain = text("Domain");
  return user.IsEmpty() || domain.IsEmpty() ? CString() : user + "@" + domain;
}

// False: the disk has no room for it.
bool convertAccount(const CString& address) {
  // A name that can't be used counts as done. As a failure it would keep the flag from ever being
  // set.
  if (!CProfile::IsUsableName(address)) return true;
  CProfile profile;
  profile.SetName(address);
  const int at = address.Find('@');
  if (at >= 0) {
    profile.SetSTR(CProfile::PrimEmailID, address.Left(at));
    profile.SetSTR(CProfile::AccessID, address.Left(at));
  }
  profile.SetBOOL(CProfile::Dirty, TRUE);
  if (profile.Save() != 0) return false;  // its entry keeps the former name too
  CComPtr<IConnectoid> entries;
  // The profile is saved by now, so failing to rename the connection doesn't count as a failure.
  if (FAILED(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries)) || !entries) return true;
  const CString user = at >= 0 ? address.Left(at) : address;
  entries->Rename(CComBSTR("Quorvanta " + user), CComBSTR("Quorvanta " + address));
  return true;
}

}  // namespace

std::pair<CString, CString> splitLinkTarget(const CString& command) {
  // Without a closing quote the command is treated like one without quotes.
  if (command[0] == '"') {
    const int end = command.Find('"', 1);
    if (end > 0) return {command.Mid(1, end - 1), command.Mid(end + 1).TrimLeft()};
  }
  if (FileExists(command)) return {command, CString()};
  // Cuts at the last blank first and moves left until the part before it is a file. For "C:\My
  // Apps\mail.exe /new" the first try is "C:\My Apps\mail.exe".
  for (int blank = command.ReverseFind(' '); blank > 0;
       blank = command.Left(blank).ReverseFind(' '))
    if (FileExists(command.Left(blank))) return {command.Left(blank), command.Mid(blank + 1)};
  // No beginning is a file, so the first blank has to divide program and arguments.
  const int blank = command.Find(' ');
  if (blank <= 0) return {command, CString()};
  return {command.Left(blank), command.Mid(blank + 1)};
}

void reconfigurePreviousGeneration() {
  removeShortcuts();
  takeOverToolBar();
  runOldScript();
}

void ConvertOldAccounts(bool reset) {
  CRegistry accounts;
  if (!basekit::openKey(accounts, HKEY_CURRENT_USER, accountsKey)) return;
  DWORD areConverted = FALSE;
  accounts.GetValue(accountsConverted, areConverted);
  if (!reset && areConverted) return;
  bool isDone = true;
  // With `reset` nothing is converted; only the flag is set back to 0 below.
  if (!reset)
    for (const CString& name : basekit::subkeysOf(accounts)) {
      if (name.CompareNoCase("Default") == 0) continue;
      const CString address = addressOf(name);
      if (!address.IsEmpty() && !convertAccount(address)) isDone = false;
    }
  // One failure withholds the flag for all, so accounts that were already saved are converted
  // again as well.
  if (!isDone) return;  // the next start tries again
  accounts.SetValue(accountsConverted, DWORD{!reset});
}

std::vector<CString> getActiveConnections() {
  std::vector<CString> names;
  COHEnumConnData connections;
  // If the connections can't be loaded, the list is empty and isConnectionActive says false.
  if (connections.Load(CLSID_ActiveRASConnections))
    while (connections.Next()) names.emplace_back(connections.GetEntryName());
  return names;
}

bool isConnectionActive(const CString& name) {
  const std::vector<CString> names = getActiveConnections();
  return std::ranges::find(names, name) != names.end();
}
