/*
 * Finds out whether sound can be played and tries to install the codec where the registry doesn't
 * list it as present. canPlay first asks the media window's own device and turns to
 * hasSoundSupport only when that device agrees.
 */
#include "suite/mediaplay/sound_support.h"

#include "platform/kernel/profile.h"
#include "platform/media/mci.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"

namespace {

constexpr char optionalPart[] =
    "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Setup\\OptionalComponents\\acm";
constexpr char systemFile[] = "SYSTEM.INI";

// True when the entry already has the wanted value, in upper or lower case, or could be written.
bool setSystemValue(const char* section, const char* wanted) {
  constexpr char name[] = "MSACM.msadpcm";
  char present[MAX_PATH] = "";
  GetPrivateProfileString(section, name, "", present, sizeof present, systemFile);
  return CString(present).CompareNoCase(wanted) == 0 ||
         WritePrivateProfileString(section, name, wanted, systemFile);
}

bool install() {
  using InstallFunction = int(HWND parent, const char* script, int mode, void* update);
  constexpr int silently = 12;
  const BoundLibrary engine(LoadOHLibraryEx("stagerun.DLL"));
  InstallFunction* run;
  if (!engine.find("Install", run)) return false;
  CString script = CSetupData().GetRunDir();
  QvaPathAppend(script, "AUDCODEC.CFG");
  return run(nullptr, script, silently, nullptr) == 0;
}

bool findOrInstall() {
  // An "1" in the registry skips all the rest. Otherwise the installer runs only once both entries
  // are in place.
  return basekit::readText(HKEY_LOCAL_MACHINE, optionalPart, "Installed",
                           CRegistry::permissionRead) == "1" ||
         (setSystemValue("drivers32", "msadp32.acm") && setSystemValue("drivers", "*.acm") &&
          install());
}

}  // namespace

bool hasSoundSupport() {
  // Initialized at the first call only, so a failed installation isn't tried again either.
  static const bool found = findOrInstall();
  return found;
}

bool canPlay(HWND window) {
  const LRESULT mode = SendMessage(window, MCIWNDM_GETMODE, 0, 0);
  // A clip that is playing or paused has shown that it can, and the trial below would interrupt
  // it.
  if (mode == MCI_MODE_PAUSE || mode == MCI_MODE_PLAY) return true;
  const auto place = static_cast<DWORD>(SendMessage(window, MCIWNDM_GETPOSITION, 0, 0));
  const auto device = static_cast<MCIDEVICEID>(SendMessage(window, MCIWNDM_GETDEVICEID, 0, 0));
  // Plays from the present position to the same one, say from 1500 to 1500: the device has to
  // accept the command but has nothing to play.
  MCI_PLAY_PARMS nothing{0, place, place};
  const MCIERROR error =
      mciSendCommand(device, MCI_PLAY, MCI_FROM | MCI_TO, reinterpret_cast<DWORD_PTR>(&nothing));
  mciSendCommand(device, MCI_STOP, 0, 0);
  return error == 0 && hasSoundSupport();
}
