/*
 * Carries out mciSendCommand for two kinds of device. One opened by its type is a mere number that
 * can only be closed; any other number is taken for that of an MciWindow, to which play and stop
 * go on as messages.
 */
#include <strings.h>

#include <atomic>

#include "platform/media/mci_window.h"
#include "platform/media/sound.h"

namespace platform::media {

namespace {

// Devices that were opened by their type only. They have nothing to play, so a number is enough.
constexpr MCIDEVICEID firstPlainDevice = 0xFFFF0000;
// Counted up before use, so the first number given is 0xFFFF0001 and each plain device lies above
// firstPlainDevice.
std::atomic<MCIDEVICEID> lastPlainDevice = firstPlainDevice;

MCIERROR openDevice(DWORD_PTR flags, MCI_OPEN_PARMS& parameters) {
  const char* const type = parameters.lpstrDeviceType;
  const bool isKnown = (flags & MCI_OPEN_TYPE) && type &&
                       (strcasecmp(type, "avivideo") == 0 || strcasecmp(type, "waveaudio") == 0);
  if (!isKnown || !codecs()) return MCIERR_INVALID_DEVICE_NAME;
  parameters.wDeviceID = ++lastPlainDevice;
  return 0;
}

// A busy sound device is reported before the test for equal places, so a play from 0 to 0 tells
// whether playing is possible and starts nothing. The seek leaves the window stopped, so MCI_PLAY
// has to come after it.
MCIERROR playWindow(HWND window, DWORD_PTR flags, const MCI_PLAY_PARMS* parameters) {
  if (soundDevice() == SoundDevice::busy) return MCIERR_WAVE_OUTPUTSINUSE;
  const bool isTest = (flags & MCI_FROM) && (flags & MCI_TO) && parameters &&
                      parameters->dwFrom == parameters->dwTo;
  if (isTest) return 0;
  if (parameters && (flags & MCI_FROM))
    SendMessage(window, MCI_SEEK, 0, static_cast<LPARAM>(parameters->dwFrom));
  return static_cast<MCIERROR>(SendMessage(window, MCI_PLAY, 0, 0));
}

}  // namespace

}  // namespace platform::media

using namespace platform::media;

MCIERROR mciSendCommand(MCIDEVICEID device, UINT command, DWORD_PTR flags, DWORD_PTR parameters) {
  if (command == MCI_OPEN && parameters)
    return openDevice(flags, *reinterpret_cast<MCI_OPEN_PARMS*>(parameters));
  if (device > firstPlainDevice) return command == MCI_CLOSE ? 0 : MCIERR_UNRECOGNIZED_COMMAND;
  const HWND window = MciWindow::ofDevice(device);
  if (!window) return MCIERR_INVALID_DEVICE_ID;
  if (command == MCI_PLAY)
    return playWindow(window, flags, reinterpret_cast<const MCI_PLAY_PARMS*>(parameters));
  return command == MCI_STOP ? static_cast<MCIERROR>(SendMessage(window, MCI_STOP, 0, 0))
                             : MCIERR_UNRECOGNIZED_COMMAND;
}
