#include "suite/setup/undo/channels.h"

#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/update_authority.h"
#include "suite/basekit/programs/update_objects.h"
#include "suite/basekit/registry/subkeys.h"

static constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";
static constexpr DWORD nothingDone = 5000;

static CString folderOf(const CString& channel) {
  CString folder = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir");
  QvaPathAppend(folder, "Update");
  return QvaPathAppend(folder, channel);
}

// 0 for one that can't be taken back; the list of access numbers never is.
static LONGLONG timeOfUpdate(const CString& key) {
  const DWORD action = basekit::readNumber(key, "LastAction", nothingDone);
  CTime time(0);
  const bool isChannel = !basekit::readText(HKEY_LOCAL_MACHINE, key, "URL").IsEmpty();
  if (!isChannel || action == nothingDone || action == DWORD{updateModeUndo} ||
      basekit::readText(HKEY_LOCAL_MACHINE, key, "Name").Find("hone") >= 0 ||
      !basekit::readValue(HKEY_LOCAL_MACHINE, key, "LastTime", time))
    return 0;
  return time.GetTime();
}

CString lastUpdatedChannel() {
  CRegistry components;
  if (!basekit::openKey(components, HKEY_LOCAL_MACHINE, componentsKey)) return {};
  CString last;
  LONGLONG latest = 0;
  for (const CString& name : basekit::subkeysOf(components)) {
    const LONGLONG time = timeOfUpdate(CString(componentsKey) + "\\" + name);
    if (time <= latest) continue;
    latest = time;
    last = name;
  }
  return last.IsEmpty() ? CString() : folderOf(last);
}

static int ignoreNotice(WORD, const char*, void*) { return 0; }

void undoChannel(const CString& folder) {
  const BoundLibrary client("mrbupd.dll");
  decltype(&mrbSetTrust) setTrust = nullptr;
  decltype(&mrbInitUpdate) open = nullptr;
  decltype(&mrbIsPrepareNeeded) isPrepareNeeded = nullptr;
  decltype(&mrbPrepareEx) prepare = nullptr;
  decltype(&mrbUndo) undo = nullptr;
  decltype(&mrbTermUpdate) close = nullptr;
  const bool isComplete =
      client.find("mrbSetTrust", setTrust) && client.find("mrbInitUpdate", open) &&
      client.find("mrbIsPrepareNeeded", isPrepareNeeded) && client.find("mrbPrepareEx", prepare) &&
      client.find("mrbUndo", undo) && client.find("mrbTermUpdate", close);
  const CString authority = basekit::updateAuthority();
  const UpdateTrust trust{authority};
  if (isComplete) setTrust(&trust);
  UpdateClientSession request;
  request.channelFolder = folder;
  request.notify = ignoreNotice;
  const UpdateClientHandle session = isComplete ? open(&request) : nullptr;
  if (!session) {
    MessageBox(nullptr, "Could not initialize the update client", "Quorvanta 5.0 Undo",
               MB_OK | MB_SYSTEMMODAL);
    return;
  }
  constexpr int restores = 2;
  if (isPrepareNeeded(session)) prepare(session, restores, 0, 0);
  undo(session);
  close(session);
}
