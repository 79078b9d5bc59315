#include "suite/dockbar/links/link.h"

#include "platform/kernel/files/origin.h"
#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/link_folder.h"
#include "suite/dockbar/links/record_text.h"
#include "suite/dockbar/resource.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char shortcutFolder[] = "Toolbar";

CString thisProgram() {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  return path;
}

const char* textOfFailure(int code) {
  switch (code) {
    case 0:
      return "The operating system is out of memory or resources";
    case SE_ERR_FNF:
      return "The specified file was not found.";
    case SE_ERR_PNF:
      return "The specified path was not found.";
    case SE_ERR_ACCESSDENIED:
      return "The operating system denied access to the specified file.";
    case SE_ERR_OOM:
      return "There was not enough memory to complete the operation.";
    case 11:
      return "The .exe file is invalid (non-Win32® .exe or error in .exe image).";
    case SE_ERR_SHARE:
      return "A sharing violation occurred.";
    case SE_ERR_ASSOCINCOMPLETE:
      return "The file name association is incomplete or invalid.";
    case SE_ERR_DDETIMEOUT:
      return "The DDE transaction could not be completed because the request timed out.";
    case SE_ERR_DDEFAIL:
      return "The DDE transaction failed.";
    case SE_ERR_DDEBUSY:
      return "The DDE transaction could not be completed because other DDE transactions were being "
             "processed.";
    case SE_ERR_NOASSOC:
      return "There is no application associated with the given file name extension.";
    case SE_ERR_DLLNOTFOUND:
      return "The specified dynamic-link library was not found.";
    default:
      return "Internal error.";
  }
}

bool fail(CWnd* owner, const char* text) {
  EMessageBox(owner, text, toolBarCaption, MB_OK | MB_ICONEXCLAMATION);
  return false;
}

bool start(CWnd* owner, const CString& program, const CString& arguments, const CString& folder) {
  const HINSTANCE result = ShellExecute(*owner, "open", program, arguments, folder, SW_SHOWNORMAL);
  const auto code = static_cast<int>(result.number());
  return code > 32 || fail(owner, textOfFailure(code));
}

// An address comes from outside: it is one argument, whatever it holds, and no option.
CString quotedAddress(CString address) {
  if (address.FindOneOf("-/") == 0) address = "http://" + address;
  address.Replace("\"", "%22");
  address.Replace(" ", "%20");
  return '"' + address + '"';
}

std::unique_ptr<CABarLink> fromShortcut(const CString& path) {
  CShellLink shortcut;
  if (!FileExists(path) || !shortcut.Init() || !shortcut.Open(path)) return nullptr;
  const CString command = shortcut.GetCommandLine();
  if (command.IsEmpty()) return nullptr;
  CString name = path;
  PathCutPath(name);
  PathCutExtension(name);
  int index = 0;
  const CString icon = shortcut.GetIcon(&index);
  auto link = std::make_unique<CABarLinkFile>();
  link->SetFields(name, command, icon, index);
  return link;
}

// What it leads to counts, not the file: a browser's link comes in a temporary one.
std::unique_ptr<CABarLink> fromInternetShortcut(const CString& path, const CString& name) {
  char address[2048] = "";
  GetPrivateProfileString("InternetShortcut", "URL", "", address, sizeof address, path);
  if (!*address) return nullptr;
  auto link = std::make_unique<CABarLinkUrl>();
  link->Set(name, address, "", 0);
  link->SetDefaultIcon();
  return link;
}

}  // namespace

CABarLink::~CABarLink() {
  for (const Icon& icon : {m_smallIcon, m_largeIcon})
    if (icon.handle) DestroyIcon(icon.handle);
}

std::unique_ptr<CABarLink> CABarLink::Make(int kind) {
  switch (kind) {
    case kindFolder:
      return std::make_unique<CABarLinkFolder>();
    case kindFile:
      return std::make_unique<CABarLinkFile>();
    case kindUrl:
      return std::make_unique<CABarLinkUrl>();
    case kindAddress:
      return std::make_unique<CABarLinkAddress>();
    default:
      return nullptr;
  }
}

std::unique_ptr<CABarLink> CABarLink::FromRecord(const CString& record) {
  if (record.Find(',') < 0) {
    CString shortcut = GetInstallDir();
    QvaPathAppend(shortcut, shortcutFolder);
    QvaPathAppend(shortcut, record);
    return record.IsEmpty() ? nullptr : fromShortcut(shortcut);
  }
  CStringArray fields;
  StringToStringArray(record, fields, ',');
  auto link = fields.GetSize() < 5 ? nullptr : Make(std::atoi(fields[0]));
  if (!link) return nullptr;
  const CString command = link->GetKindCode() == kindUrl ? fields[2] : decodeField(fields[2]);
  const BOOL complete = link->SetFields(decodeField(fields[1]), command, decodeField(fields[3]),
                                        std::atoi(fields[4]));
  return complete ? std::move(link) : nullptr;
}

std::unique_ptr<CABarLink> CABarLink::FromFile(const CString& path) {
  SHFILEINFO info{};
  SHGetFileInfo(path, 0, &info, sizeof info, SHGFI_TYPENAME);
  // The button of a stranger's opens the file itself, which asks first: it may start any program.
  if (lstrcmpi(info.szTypeName, "Shortcut") == 0 && !platform::isFileFromOutside(path.GetString()))
    return fromShortcut(path);
  CString name = path;
  PathCutPath(name);
  PathCutExtension(name);
  if (lstrcmpi(info.szTypeName, "Internet Shortcut") == 0) return fromInternetShortcut(path, name);
  char shortPath[MAX_PATH] = "";
  const DWORD length = GetShortPathName(path, shortPath, sizeof shortPath);
  if (length == 0 || length >= sizeof shortPath) return nullptr;
  auto link = std::make_unique<CABarLinkFile>();
  link->SetFields(name, shortPath, shortPath, 0);
  return link;
}

std::unique_ptr<CABarLink> CABarLink::Copy() const {
  auto copy = Make(GetKindCode());
  copy->Set(m_strName, m_strCommand, m_strIconFile, m_nIconIndex);
  return copy;
}

void CABarLink::Set(const char* name, const char* command, const char* iconFile, int iconIndex) {
  m_strName = name;
  m_strCommand = command;
  m_strIconFile = iconFile;
  m_nIconIndex = iconIndex;
  for (CString* text : {&m_strName, &m_strCommand, &m_strIconFile}) text->TrimLeft();
  m_smallIcon.isCurrent = m_largeIcon.isCurrent = false;
}

bool CABarLink::SetFields(const CString& name, const CString& command, CString iconFile,
                          int iconIndex) {
  if (command.IsEmpty() && !IsFolder()) return false;
  if (iconFile.IsEmpty() && !command.IsEmpty()) {
    iconFile = command;
    PathSplitCommandLine(iconFile, nullptr, TRUE);
  }
  Set(name, command, iconFile, iconIndex);
  return true;
}

void CABarLink::SetDefaultIcon() {
  m_strIconFile = thisProgram();
  m_nIconIndex = -static_cast<int>(GetDefaultIconId());
  m_smallIcon.isCurrent = m_largeIcon.isCurrent = false;
}

HICON CABarLink::GetIcon(BOOL large) const {
  Icon& icon = large ? m_largeIcon : m_smallIcon;
  if (!std::exchange(icon.isCurrent, true))
    LoadIcon(icon, large ? associatedIconLarge : associatedIconSmall);
  return icon.handle;
}

// One that can't be read leaves the icon that was there.
void CABarLink::LoadIcon(Icon& icon, UINT size) const {
  CString file = m_strIconFile;
  int index = m_nIconIndex;
  HICON loaded = FileGetAssociatedIcon(GetProgram(), file, index, size);
  if (!loaded && !icon.handle) {
    file = thisProgram();
    index = -static_cast<int>(GetDefaultIconId());
    loaded = FileGetAssociatedIcon("", file, index, size);
  }
  if (!loaded) return;
  if (icon.handle) DestroyIcon(icon.handle);
  icon.handle = loaded;
}

CString CABarLink::GetRecord() const {
  // Web addresses have a code of their own for commas.
  CString record, command = m_strCommand;
  if (GetKindCode() == kindUrl) {
    command.Replace(",", "%2C");
  } else {
    command = encodeField(command);
  }
  record.Format("%d,%s,%s,%s,%d", GetKindCode(), encodeField(m_strName).GetString(),
                command.GetString(), encodeField(m_strIconFile).GetString(), m_nIconIndex);
  return record;
}

bool CABarLink::Differs(const CABarLink& other) const {
  return m_strCommand != other.m_strCommand || m_strName != other.m_strName ||
         m_strIconFile != other.m_strIconFile || m_nIconIndex != other.m_nIconIndex;
}

// --- Programs and documents ---

UINT CABarLinkFile::GetKindTextId() const { return IDS_KIND_FILE; }
UINT CABarLinkFile::GetDefaultIconId() const { return IDI_FILE; }

CString CABarLinkFile::GetProgram() const {
  CString program = GetCommand();
  PathSplitCommandLine(program, nullptr, TRUE);
  return program;
}

BOOL CABarLinkFile::Open(CWnd* owner) {
  CString program = GetCommand(), arguments;
  PathSplitCommandLine(program, &arguments, TRUE);
  CString folder = program;
  PathCutFileName(folder);
  if (folder == program) folder.Empty();
  return start(owner, program, arguments, folder);
}

// --- Web addresses ---

UINT CABarLinkUrl::GetKindTextId() const { return IDS_KIND_URL; }
UINT CABarLinkUrl::GetDefaultIconId() const { return IDI_URL; }

BOOL CABarLinkUrl::Open(CWnd* owner) {
  CString browser =
      basekit::readText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Classes\\http\\shell\\open\\command", "",
                        CRegistry::permissionRead);
  if (browser.IsEmpty()) return fail(owner, "No default browser!");
  PathSplitCommandLine(browser, nullptr, TRUE);
  return start(owner, browser, quotedAddress(GetCommand()), {});
}

// --- E-mail addresses ---

UINT CABarLinkAddress::GetKindTextId() const { return IDS_KIND_ADDRESS; }
UINT CABarLinkAddress::GetDefaultIconId() const { return IDI_ADDRESS; }

BOOL CABarLinkAddress::Open(CWnd* owner) {
  EMessageBox(owner, "Not implemented yet", toolBarCaption);
  return TRUE;
}
