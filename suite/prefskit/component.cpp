/*
 * Keeps a settings component's entry in the machine's registry, under a key named by its GUID, and
 * passes on news of changed settings to its counterpart.
 */
#include "suite/prefskit/component.h"

#include "platform/com/guid.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/prefskit/document_component.h"
#include "suite/skinframe/dialogs/message_box.h"

namespace prefskit {
namespace {

constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component";

CString keyOf(const GUID& component) {
  return CString(componentsKey) + "\\" + platform::guidText(component).c_str();
}

}  // namespace

bool registerComponent(const GUID& component, const char* internalName) {
  char path[1024] = {};
  // The library must already be loaded in this process, as the path comes from its module handle.
  GetModuleFileName(GetModuleHandle(CString(internalName) + ".dll"), path, sizeof path);
  CRegistry registry;
  // Stops at the first step that fails; values written before that stay.
  return basekit::createKey(registry, HKEY_LOCAL_MACHINE, keyOf(component)) &&
         registry.SetValue("Component", path) && registry.SetValue("Internal Name", internalName);
}

bool unregisterComponent(const GUID& component) {
  CRegistry registry;
  // Opens the parent key, since the component's own key is deleted by name from there.
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, componentsKey) &&
         registry.DeleteKey(platform::guidText(component).c_str());
}

LONG notifyComponent(const GUID& component, const char* profile) {
  return DocumentComponent(component).call<LPCSTR>("NotifyCfgChange", profile);
}

LONG notifyComponent(const GUID& component, const char* profile, UINT rebootTextId,
                     UINT restartTextId) {
  enum Answer : LONG { reboot = 1, rebootToo = 2, restart = 3 };
  const LONG answer = notifyComponent(component, profile);
  // Answers 1 and 2 show the same message, 3 the other; further values are returned silently.
  if (answer == reboot || answer == rebootToo) EMessageBox(rebootTextId);
  if (answer == restart) EMessageBox(restartTextId);
  return answer;
}

}  // namespace prefskit
