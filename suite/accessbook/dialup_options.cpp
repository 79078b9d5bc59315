/*
 * Moves the dialing options between a CDialup object and three places: the system's switch for
 * automatic dialing, the user's RemoteAccess key, and the suite's own key for the whole computer.
 * The tables of names and members drive both Load and Save, so an option added to a table is
 * handled in both directions. Saving also copies the options for disconnecting into the user's
 * dial-up profiles.
 */
#include "suite/accessbook/dialup_options.h"

#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/auto_dial.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/subkeys.h"

namespace {

constexpr LONG notStored = 1;
constexpr char remoteAccessKey[] = "RemoteAccess";
constexpr char profilesKey[] = "RemoteAccess\\Profile";

// The system keeps its numbers as the first four bytes of binary values.
bool readNumber(CRegistry& registry, const char* name, DWORD& number) {
  CByteArray bytes;
  // A value that is missing or shorter than four bytes leaves the number untouched, so the member
  // keeps what it had. Bytes beyond the fourth are ignored.
  if (!registry.GetValue(name, bytes) || bytes.GetSize() < static_cast<int>(sizeof number)) {
    return false;
  }
  std::memcpy(&number, bytes.GetData(), sizeof number);
  return true;
}

void writeNumber(CRegistry& registry, const char* name, DWORD number) {
  CByteArray bytes;
  bytes.SetSize(sizeof number);
  std::memcpy(bytes.GetData(), &number, sizeof number);
  registry.SetValue(name, bytes);
}

struct Option {
  const char* name;
  DWORD CDialup::*member;
};
constexpr Option redialing[] = {{"EnableRedial", &CDialup::m_dwEnableRedial},
                                {"RedialTry", &CDialup::m_dwRedialTry},
                                {"RedialWait", &CDialup::m_dwRedialWait}};
// Kept with each entry of the phone book too.
constexpr Option disconnecting[] = {{"EnableExitDisconnect", &CDialup::m_dwEnableExitDisconnect},
                                    {"EnableAutodisconnect", &CDialup::m_dwEnableAutodisconnect},
                                    {"DisconnectIdleTime", &CDialup::m_dwDisconnectIdleTime}};
constexpr Option ownOptions[] = {{"PlaySound", &CDialup::m_dwPlaySound},
                                 {"ShowConnectedDlg", &CDialup::m_dwShowConnectedDlg}};

// The members have the opposite sense of the bits: TRUE stands for a bit that is 0.
struct Prompt {
  DWORD bit;
  BOOL CDialup::*isClear;
};
constexpr Prompt prompts[] = {{0x1, &CDialup::m_bPromptBit0Clear},
                              {0x2, &CDialup::m_bPromptBit1Clear},
                              {0x4, &CDialup::m_bPromptBit2Clear}};

void writePrompts(CRegistry& registry, const CDialup& options) {
  CByteArray bytes;
  registry.QueryInfo();  // binary values need the sizes of the key
  registry.GetValue("DialUI", bytes);
  // A missing or short value grows to four bytes; a longer one keeps its length, and its further
  // bytes are written back unchanged.
  if (bytes.GetSize() < static_cast<int>(sizeof(DWORD))) bytes.SetSize(sizeof(DWORD));
  DWORD bits = 0;
  std::memcpy(&bits, bytes.GetData(), sizeof bits);
  // Only the three listed bits change. With 0x0A stored, the first two members TRUE and the third
  // FALSE, bit 0x2 is cleared and 0x4 set, which gives 0x0C.
  for (const auto& [bit, isClear] : prompts) bits = options.*isClear ? bits & ~bit : bits | bit;
  std::memcpy(bytes.GetData(), &bits, sizeof bits);
  registry.SetValue("DialUI", bytes);
}

void writeToEntries(const CDialup& options) {
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_CURRENT_USER, profilesKey, CRegistry::permissionRead)) {
    return;
  }
  // The subkeys of the profile key are the entries, and each gets the same values. One that can't
  // be opened is passed over.
  for (const CString& name : basekit::subkeysOf(registry)) {
    CString key = profilesKey;
    QvaPathAppend(key, name);
    if (!registry.OpenKey(key)) continue;
    for (const Option& option : disconnecting)
      writeNumber(registry, option.name, options.*option.member);
  }
}

}  // namespace

// This also empties the entry name and turns automatic dialing off in the object; nothing is
// stored until Save.
LONG CDialup::Reset() {
  *this = CDialup();
  return 0;
}

LONG CDialup::Load(const char* entry) {
  // The name is only remembered: the options are read from the same places for every entry, and
  // null keeps the former name.
  if (entry) m_strEntryName = entry;
  m_bAutoDial = GetAutoDial();
  const CRegistryTransaction loading;
  CRegistry registry;
  if (basekit::openKey(registry, HKEY_CURRENT_USER, remoteAccessKey, CRegistry::permissionRead)) {
    DWORD bits = 0;
    // Without a readable value the prompts stay as they are, rather than being taken for three
    // clear bits.
    if (readNumber(registry, "DialUI", bits)) {
      for (const auto& [bit, isClear] : prompts) this->*isClear = !(bits & bit);
    }
    for (const Option& option : redialing) readNumber(registry, option.name, this->*option.member);
    for (const Option& option : disconnecting)
      readNumber(registry, option.name, this->*option.member);
  }
  if (basekit::openKey(registry, HKEY_LOCAL_MACHINE, basekit::dialerKey,
                       CRegistry::permissionRead)) {
    for (const Option& option : ownOptions) registry.GetValue(option.name, this->*option.member);
  }
  return 0;
}

// The answer is 0 only if the commit succeeds and the switch is as wanted. If SetAutoDial fails
// but GetAutoDial already agrees with m_bAutoDial, such as both being off, that counts as done.
LONG CDialup::Save(const char*) {
  // May wait for others. Where the system has no such switch, it is off.
  const bool isSwitched = SetAutoDial(m_bAutoDial) == 0 || !GetAutoDial() == !m_bAutoDial;
  // The transaction begins after the switch has been set, so that a wait there doesn't hold it
  // open.
  CRegistryTransaction saving;
  CRegistry registry;
  if (basekit::createKey(registry, HKEY_CURRENT_USER, remoteAccessKey)) {
    writePrompts(registry, *this);
    for (const Option& option : redialing) writeNumber(registry, option.name, this->*option.member);
    for (const Option& option : disconnecting)
      writeNumber(registry, option.name, this->*option.member);
    writeToEntries(*this);
  }
  if (basekit::createKey(registry, HKEY_LOCAL_MACHINE, basekit::dialerKey)) {
    for (const Option& option : ownOptions) registry.SetValue(option.name, this->*option.member);
  }
  return saving.commit() == ERROR_SUCCESS && isSwitched ? 0 : notStored;
}
