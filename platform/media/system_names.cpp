// What programs look up by name in WINMM.DLL and MSVFW32.DLL.
#include "platform/kernel/modules/modules.h"
#include "platform/media/mci.h"
#include "platform/media/sound.h"

namespace platform {
namespace {

const bool soundsRegistered =
    registerSystemLibrary("WINMM", {systemExport("mciSendCommandA", mciSendCommand),
                                    systemExport("PlaySoundA", PlaySound),
                                    systemExport("waveOutGetNumDevs", waveOutGetNumDevs)});
const bool filmsRegistered =
    registerSystemLibrary("MSVFW32", {systemExport("MCIWndCreateA", MCIWndCreate)});

}  // namespace
}  // namespace platform
