// The chosen mail client: its name, its place in the system, and its start.
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postprefs/mail.h"
#include "suite/prefskit/default_program.h"
#include "suite/prefskit/document_component.h"

using namespace prefskit;

namespace {

constexpr char mailBox[] = "Quorvanta MailBox";
constexpr char outlookExpress[] = "Outlook Express";
constexpr char netscape[] = "Netscape";
constexpr char otherClient[] = "* Other Mail Client";

constexpr char mailtoCommandKey[] = "SOFTWARE\\Classes\\mailto\\shell\\open\\command";
constexpr char mailClientsKey[] = "Software\\Clients\\Mail";
constexpr char mailBoxSwitch[] = "/o:mailbox";
constexpr char mailtoScheme[] = "mailto:";

struct ClientProgram {
  LPCSTR file;
  LPCSTR client;
};
constexpr ClientProgram clientPrograms[] = {
    {"BROWSER.EXE", mailBox}, {"MSIMN.EXE", outlookExpress}, {"NETSCAPE.EXE", netscape}};

CString outlookPath() { return GetAppPath("MSIMN.EXE"); }
CString netscapePath() { return GetAppPath("NETSCAPE.EXE"); }

bool contains(const CString& text, LPCSTR part) {
  CString lower = text;
  return lower.MakeLower().Find(part) >= 0;
}

bool isMailAddress(const CString& argument) {
  return argument.Left(sizeof mailtoScheme - 1).CompareNoCase(mailtoScheme) == 0;
}

void makeMailBoxDefault(const CString& profile) {
  CString command = suiteCommand("MailClient").MakeUpper();
  if (command.IsEmpty()) return;
  if (const int arguments = command.Find("/O:"); arguments >= 0) command = command.Left(arguments);
  DocumentComponent(mailComponent)
      .call<LPCSTR, LPCSTR>("SetDefaultMail", command.TrimRight(), profile);
}

bool launchMailBox(const CString& argument) {
  const CString program = programOf(suiteCommand("MailClient"));
  if (program.IsEmpty()) return false;
  const bool isSwitch = argument.IsEmpty() || contains(argument, mailBoxSwitch);
  return startProgram(program, "/F " + (isSwitch ? argument : quotedAddress(argument)));
}

}  // namespace

CString GetQuorvantaMailClient(int full) {
  const CString command = suiteCommand("MailClient");
  return full ? command : programOf(command);
}

void CMail::SetClient(int client) {
  m_choices.client = client == 1 ? GetDefClient() : CString(client == 2 ? otherClient : mailBox);
}

CString CMail::GetDefaultMailClient() {
  return basekit::readText(HKEY_LOCAL_MACHINE, mailtoCommandKey, "", CRegistry::permissionRead);
}

CString CMail::GetDefClient() {
  const CString command = GetDefaultMailClient().MakeUpper();
  for (const ClientProgram& known : clientPrograms)
    if (command.Find(known.file) >= 0) return known.client;
  return otherClient;
}

// What a sign-on has made the system's was somebody's own choice, and not everybody's.
CString CMail::GetUsualClient() {
  const CString current = GetDefClient();
  return current == otherClient || wasMadeDefault("mailto", current) ? CString(mailBox) : current;
}

BOOL CMail::IsQuorvantaClientUsed() const { return m_choices.client == mailBox; }

LONG CMail::ApplySettings() {
  if (m_strName.IsEmpty()) return profileFailed;
  if (!wasMadeDefault("mailto", GetChoice())) MakeDefaultClient();
  return 0;
}

CString CMail::GetChoice() const {
  return m_choices.client == otherClient ? m_choices.otherClientPath : m_choices.client;
}

void CMail::MakeDefaultClient() {
  noteMadeDefault("mailto", GetChoice());
  const CString& client = m_choices.client;
  AddressHandler handler;
  if (client == mailBox) {
    makeMailBoxDefault(m_strName);
    return;
  }
  if (client == outlookExpress) {
    handler.command = quoted(outlookPath()) + " /mailurl:%1";
    handler.icon = outlookPath() + ",-2";
    basekit::noteValue(HKEY_LOCAL_MACHINE, mailClientsKey, "", client);
  } else if (client == netscape) {
    handler = {netscapePath() + " -h \"%1\"", "%1", "NSShell", "WWW_OpenURL",
               netscapePath() + ",0"};
  } else if (client == otherClient) {
    handler.command = m_choices.otherClientPath;
  } else {
    return;
  }
  registerHandler("mailto", handler);
  announceAssociations();
}

BOOL CMail::LaunchDefaultMail(const char* text) {
  const CString argument(text);
  if (IsQuorvantaClientUsed()) return launchMailBox(argument);
  const bool isAddress = isMailAddress(argument);
  if (isAddress && HasAccessRights(TRUE)) {
    constexpr UINT failures = 32;
    return static_cast<UINT>(
               ShellExecute(nullptr, "open", argument, nullptr, nullptr, SW_SHOWNORMAL)) > failures;
  }
  const CString address = isAddress ? quotedAddress(argument) : CString();
  if (m_choices.client == outlookExpress)
    return startProgram(outlookPath(), isAddress ? "/mailurl:" + address : address);
  if (m_choices.client == netscape)
    return startProgram(netscapePath(), isAddress ? "-h " + address : CString("-mail"));
  if (m_choices.client == otherClient) return startProgram(m_choices.otherClientPath, address);
  return startProgram(programOf(GetDefaultMailClient()), address);
}
