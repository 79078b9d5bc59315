#include "suite/update/patchcore/client/client_session.h"

#include "suite/basekit/lasting.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/update_authority.h"

namespace {

struct Client {
  BoundLibrary library{"mrbupd.dll"};
  BoundLibrary managedLibrary{"mrbupdm.dll"};

  decltype(&mrbSetTrust) setTrust = nullptr;
  decltype(&mrbInitUpdate) init = nullptr;
  decltype(&mrbIsPrepareNeeded) isPrepareNeeded = nullptr;
  decltype(&mrbPrepareEx) prepare = nullptr;
  decltype(&mrbIsUpdateAvailable) isUpdateAvailable = nullptr;
  decltype(&mrbUpdate) update = nullptr;
  decltype(&mrbVerifyEx) verify = nullptr;
  decltype(&mrbClean) clean = nullptr;
  decltype(&mrbGetLocation) getLocation = nullptr;
  decltype(&mrbSetLocation) setLocation = nullptr;
  decltype(&mrbGetPublishedProperty) getProperty = nullptr;
  decltype(&mrbGetCertFieldCount) getFieldCount = nullptr;
  decltype(&mrbGetCertFieldByIndex) getField = nullptr;
  decltype(&mrbCanUndo) canUndo = nullptr;
  decltype(&mrbUndo) undo = nullptr;
  decltype(&mrbTermUpdate) term = nullptr;
  decltype(&mrbManagedStart) startManaged = nullptr;
  decltype(&mrbManagedStop) stopManaged = nullptr;
  bool isComplete;

  Client() {
    managedLibrary.find("mrbManagedStart", startManaged);
    managedLibrary.find("mrbManagedStop", stopManaged);
    isComplete = library.find("mrbSetTrust", setTrust) && library.find("mrbInitUpdate", init) &&
                 library.find("mrbIsPrepareNeeded", isPrepareNeeded) &&
                 library.find("mrbPrepareEx", prepare) &&
                 library.find("mrbIsUpdateAvailable", isUpdateAvailable) &&
                 library.find("mrbUpdate", update) && library.find("mrbVerifyEx", verify) &&
                 library.find("mrbClean", clean) && library.find("mrbGetLocation", getLocation) &&
                 library.find("mrbSetLocation", setLocation) &&
                 library.find("mrbGetPublishedProperty", getProperty) &&
                 library.find("mrbGetCertFieldCount", getFieldCount) &&
                 library.find("mrbGetCertFieldByIndex", getField) &&
                 library.find("mrbCanUndo", canUndo) && library.find("mrbUndo", undo) &&
                 library.find("mrbTermUpdate", term);
    if (!isComplete) return;
    const CString authority = basekit::updateAuthority();
    const UpdateTrust trust{authority, provider::updateAccountHosts};
    setTrust(&trust);
  }
};

const Client& client() {
  static const basekit::Lasting<Client> found;  // workers may outlive static objects
  return found.object;
}

}  // namespace

bool ClientSession::Open(const UpdateClientSession& request) {
  constexpr int restores = 2;
  Close();
  if (!client().isComplete) return false;
  m_handle = client().init(&request);
  if (m_handle && client().isPrepareNeeded(m_handle)) client().prepare(m_handle, restores, 0, 0);
  return m_handle != nullptr;
}

void ClientSession::Close() {
  if (m_handle) client().term(std::exchange(m_handle, nullptr));
}

int ClientSession::IsUpdateAvailable() const {
  WORD reason = 0;
  return client().isUpdateAvailable(m_handle, &reason);
}

int ClientSession::Update(const std::string& data) const {
  return client().update(m_handle, data.empty() ? nullptr : data.data(),
                         static_cast<int>(data.size()));
}

int ClientSession::Verify(int mode) const { return client().verify(m_handle, mode); }

void ClientSession::Clean() const { client().clean(m_handle); }

CString ClientSession::GetLocation(const CString& file) const {
  return client().getLocation(m_handle, file);
}

void ClientSession::ForgetLocation(const CString& file) const {
  client().setLocation(m_handle, file, nullptr);
}

CString ClientSession::GetProperty(const char* name) const {
  return client().getProperty(m_handle, name, "");
}

std::map<CString, CString> ClientSession::GetCertificate(Whose whose) const {
  std::map<CString, CString> fields;
  const int count = client().getFieldCount(m_handle, whose);
  for (int index = 0; index < count; ++index) {
    char name[256] = "", value[256] = "";
    client().getField(m_handle, whose, index, name, sizeof name, value, sizeof value);
    fields[name] = value;
  }
  return fields;
}

bool ClientSession::CanUndo() const { return client().canUndo(m_handle) != 0; }
bool ClientSession::Undo() const { return client().undo(m_handle) == 0; }

void ClientSession::StartManaged(const ManagedUpdates& mode) {
  if (client().startManaged) client().startManaged(&mode);
}

void ClientSession::StopManaged() {
  if (client().stopManaged) client().stopManaged();
}
