// Mail settings in the registry, below the key of their profile.
#include "platform/registry/transaction.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/postprefs/mail.h"
#include "suite/prefskit/stored_fields.h"

using namespace prefskit;

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
// The client's number, which earlier versions stored.
constexpr char olderClientName[] = "Client";

constexpr StoredField<MailChoices, CString> texts[] = {
    {"RegClient", &MailChoices::client},
    {"OtherClient", &MailChoices::otherClientPath},
    {"NotifySound", &MailChoices::soundFile},
};

constexpr StoredField<MailChoices, DWORD> numbers[] = {
    {"Notify", &MailChoices::playSound},
    {"CheckMin", &MailChoices::checkMinutes},
    {"RemoveMailDays", &MailChoices::removeReadMailDays},
    {"AttachSizeKB", &MailChoices::limitAttachmentSizeKB},
    {"MarkReadSec", &MailChoices::markAsReadSeconds},
    {"WriteMessageFormat", &MailChoices::messageFormat},
};

constexpr StoredField<MailChoices, BOOL> switches[] = {
    {"Check", &MailChoices::check},
    {"CheckDefaultMailClient", &MailChoices::checkDefaultClient},
    {"EmptyTrash", &MailChoices::emptyTrash},
    {"LeaveOnServer", &MailChoices::leaveOnServer},
    {"Remove From Server When Deleted", &MailChoices::removeFromServerWhenDeleted},
    {"RemoveMail", &MailChoices::removeReadMail},
    {"AutoAdd", &MailChoices::autoAddToAddressBook},
    {"AutoAddOnSend", &MailChoices::autoAddToAddressBookOnSend},
    {"AttachSize", &MailChoices::limitAttachmentSize},
    {"MarkRead", &MailChoices::markAsRead},
    {"Spell", &MailChoices::spellCheck},
    {"DontWarnAttachments", &MailChoices::dontWarnAttachments},
    {"DontConfirmDelivery", &MailChoices::dontConfirmDelivery},
    {"DontWarnFilterDeletion", &MailChoices::dontWarnFilterDeletion},
    {"DontWarnABookEntryDeletion", &MailChoices::dontWarnAddressDeletion},
    {"DontWarnBSenderEntryDeletion", &MailChoices::dontWarnBlockedSenderDeletion},
    {"DontWarnSpellCheck", &MailChoices::dontWarnSpellCheck},
    {"DontWarnConfirmJunk", &MailChoices::dontWarnJunk},
    {"DontConfirmOnAddingPersonToAddressBook", &MailChoices::dontConfirmAddingPerson},
    {"RestrictMail", &MailChoices::restrict},
};

// The size and style belong to the face: without one they are those of the usual font.
void readFont(CRegistry& registry, const CString& name, TextFont& font) {
  if (CString face; registry.GetValue(name, face)) font.name = face;
  if (font.name.IsEmpty()) {
    font = TextFont();
    return;
  }
  registry.GetValue(name + "Size", font.size);
  registry.GetValue(name + "Style", font.style);
}

bool writeFont(CRegistry& registry, const CString& name, const TextFont& font) {
  return registry.SetValue(name, font.name) && registry.SetValue(name + "Size", font.size) &&
         registry.SetValue(name + "Style", font.style);
}

// What is stored goes before what the dial-up profile says.
void readHost(CRegistry& registry, const CString& name, MailHost& host) {
  if (CString server; registry.GetValue(name, server)) host.name = server;
  if (DWORD port = 0; registry.GetValue(name + "Port", port) && port) host.port = port;
}

bool writeHost(CRegistry& registry, const CString& name, const MailHost& host) {
  return registry.SetValue(name, host.name) && registry.SetValue(name + "Port", host.port);
}

}  // namespace

void CMail::SetRegistryKey(const char* root) { m_strRegistryKey = root ? root : profilesKey; }

CString CMail::KeyOf(const CString& profile) const {
  return m_strRegistryKey + "\\" + profile + "\\Mail";
}

void CMail::NoteStored() {
  m_pStored.reset();
  m_pStored = std::make_shared<const CMail>(*this);
}

void CMail::TakeOverOthersChanges() {
  if (!m_pStored || m_pStored->m_strName.CompareNoCase(m_strName) != 0) return;
  const CMail& stored = *m_pStored;
  CMail now;
  now.m_strRegistryKey = m_strRegistryKey;
  if (now.Load(m_strName) != 0) return;
  takeOverFields(m_choices, stored.m_choices, now.m_choices, texts);
  takeOverFields(m_choices, stored.m_choices, now.m_choices, numbers);
  takeOverFields(m_choices, stored.m_choices, now.m_choices, switches);
  takeOver(m_choices.readFont, stored.m_choices.readFont, now.m_choices.readFont);
  takeOver(m_choices.writeFont, stored.m_choices.writeFont, now.m_choices.writeFont);
  takeOver(m_strSendName, stored.m_strSendName, now.m_strSendName);
  takeOver(m_strSignature, stored.m_strSignature, now.m_strSignature);
  takeOver(m_outgoing, stored.m_outgoing, now.m_outgoing);
  takeOver(m_incoming, stored.m_incoming, now.m_incoming);
  if (std::ranges::equal(m_servers, stored.m_servers)) m_servers = now.m_servers;
}

LONG CMail::Load(const char* profile) {
  m_pStored.reset();
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  CProfile::Load(m_strName);
  m_strRootFolder = GetProfileDir(m_strName);
  SetDefaultMail();

  const CString key = KeyOf(m_strName);
  const platform::RegistryTransaction oneState;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead)) {
    SetDefaultValues(m_strName);
    return profileFailed;
  }
  readFields(registry, m_choices, texts);
  readFields(registry, m_choices, numbers);
  readFields(registry, m_choices, switches);
  if (int client = 0; registry.GetValue(olderClientName, client)) SetClient(client);
  readFont(registry, "ReadTextFont", m_choices.readFont);
  readFont(registry, "WriteTextFont", m_choices.writeFont);
  if (!registry.GetValue("SendName", m_strSendName)) SetDefaultSendName();
  if (!registry.GetValue("Sig", m_strSignature)) SetDefaultSignature();
  readHost(registry, "OutServer", m_outgoing);
  readHost(registry, "InServer", m_incoming);
  LoadServers(registry, key);
  NoteStored();
  return 0;
}

void CMail::LoadServers(CRegistry& registry, const CString& key) {
  m_servers.RemoveAll();
  for (const CString& name : basekit::subkeysOf(registry)) {
    CMailServer server;
    if (registry.OpenKey(key + "\\" + name, CRegistry::permissionRead) && server.Load(registry))
      m_servers.Add(server);
  }
}

LONG CMail::Save(const char* profile) {
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  const CString key = KeyOf(m_strName);
  platform::RegistryTransaction change;
  TakeOverOthersChanges();
  CRegistry registry;
  if (int client = 0; basekit::openKey(registry, HKEY_LOCAL_MACHINE, key) &&
                      registry.GetValue(olderClientName, client))
    registry.DeleteKey(key);
  const bool saved =
      basekit::createKey(registry, HKEY_LOCAL_MACHINE, key) &&
      writeFields(registry, m_choices, texts) && writeFields(registry, m_choices, numbers) &&
      writeFields(registry, m_choices, switches) &&
      writeFont(registry, "ReadTextFont", m_choices.readFont) &&
      writeFont(registry, "WriteTextFont", m_choices.writeFont) &&
      registry.SetValue("SendName", m_strSendName) && registry.SetValue("Sig", m_strSignature) &&
      writeHost(registry, "OutServer", m_outgoing) && writeHost(registry, "InServer", m_incoming) &&
      SaveServers(registry, key);
  if (!saved || change.commit() != 0) return profileFailed;
  NoteStored();
  return 0;
}

bool CMail::SaveServers(CRegistry& registry, const CString& key) const {
  for (const CString& name : basekit::subkeysOf(registry)) {
    if (!registry.DeleteKey(key + "\\" + name)) return false;
  }
  for (int i = 0; i < m_servers.GetSize(); ++i) {
    CString serverKey;
    serverKey.Format("%s\\Server%d", key, i);
    if (!registry.CreateKey(serverKey) || !m_servers[i].Save(registry)) return false;
  }
  return true;
}

LONG CMail::SaveMailClient(const char* profile) {
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  CRegistry registry;
  const bool saved = basekit::createKey(registry, HKEY_LOCAL_MACHINE, KeyOf(m_strName)) &&
                     registry.SetValue("RegClient", m_choices.client) &&
                     registry.SetValue("OtherClient", m_choices.otherClientPath);
  return saved ? 0 : profileFailed;
}

LONG CMail::Delete(const char* profile) {
  const CString name = profile ? CString(profile) : m_strName;
  CRegistry registry;
  const bool deleted =
      !name.IsEmpty() && registry.Connect(HKEY_LOCAL_MACHINE) && registry.DeleteKey(KeyOf(name));
  return deleted ? 0 : profileFailed;
}

// In the order of the tables; the accounts come last.
void CMail::Serialize(CArchive& archive) {
  serializeFields(archive, m_choices, texts);
  serializeFields(archive, m_choices, numbers);
  serializeFields(archive, m_choices, switches);
  constexpr TextFont MailChoices::*fonts[] = {&MailChoices::readFont, &MailChoices::writeFont};
  if (archive.IsStoring()) {
    for (const auto font : fonts)
      archive << (m_choices.*font).name << (m_choices.*font).size << (m_choices.*font).style;
    archive << m_strName << m_strSendName << m_strSignature;
    for (const MailHost& host : {m_outgoing, m_incoming}) archive << host.name << host.port;
    archive.WriteCount(static_cast<DWORD>(m_servers.GetSize()));
    for (CMailServer& server : m_servers) server.Serialize(archive);
    return;
  }
  for (const auto font : fonts)
    archive >> (m_choices.*font).name >> (m_choices.*font).size >> (m_choices.*font).style;
  archive >> m_strName >> m_strSendName >> m_strSignature;
  for (MailHost* const host : {&m_outgoing, &m_incoming}) archive >> host->name >> host->port;
  m_servers.RemoveAll();
  for (DWORD left = archive.ReadCount(); left > 0; --left) {
    CMailServer server;
    server.Serialize(archive);
    m_servers.Add(server);
  }
}
