/*
 * Turns dial-up states and errors into string resource numbers by searching two constant tables.
 * stateText first settles the cases that depend on the kind of dial and then searches its table,
 * while errorText goes straight to its own. Nothing is kept between calls, so they need no order
 * and no lock.
 */
#include "suite/dialhub/dialing/dial_texts.h"

#include <algorithm>
#include <iterator>

#include "platform/telephony/ras.h"
#include "suite/dialhub/resource.h"

namespace {

// One row type for both tables, so that a single search serves states and errors alike.
struct NumberedText {
  DWORD number;
  int text;
};

// Rows may stand in any order, but of two rows with the same number only the first would be found.
constexpr NumberedText stateTexts[] = {
    {RASCS_OpenPort, IDS_OPEN_PORT},
    {RASCS_PortOpened, IDS_PORT_OPENED},
    {RASCS_ConnectDevice, IDS_DIALING},
    {RASCS_DeviceConnected, IDS_CALL_CONNECTED},
    {RASCS_AllDevicesConnected, IDS_ALL_DEVICES_CONNECTED},
    {RASCS_Authenticate, IDS_VERIFYING},
    {RASCS_AuthNotify, IDS_AUTH_NOTIFY},
    {RASCS_AuthRetry, IDS_AUTH_RETRY},
    {RASCS_AuthCallback, IDS_AUTH_CALLBACK},
    {RASCS_AuthChangePassword, IDS_CHANGE_PASSWORD},
    {RASCS_AuthProject, IDS_PROJECTION},
    {RASCS_AuthLinkSpeed, IDS_LINK_SPEED},
    {RASCS_AuthAck, IDS_AUTH_ACK},
    {RASCS_ReAuthenticate, IDS_REAUTHENTICATE},
    {RASCS_Authenticated, IDS_AUTHENTICATED},
    {RASCS_PrepareForCallback, IDS_PREPARE_CALLBACK},
    {RASCS_WaitForModemReset, IDS_MODEM_RESET},
    {RASCS_WaitForCallback, IDS_WAIT_CALLBACK},
    {RASCS_StartAuthentication, IDS_START_AUTHENTICATION},
    {RASCS_LogonNetwork, IDS_LOGON_NETWORK},
    {RASCS_Interactive, IDS_INTERACTIVE},
    {RASCS_RetryAuthentication, IDS_RETRY_AUTHENTICATION},
    {RASCS_CallbackSetByCaller, IDS_CALLBACK_BY_CALLER},
    {RASCS_PasswordExpired, IDS_PASSWORD_EXPIRED},
    {RASCS_Connected, IDS_CONNECTED},
    {RASCS_Disconnected, IDS_DISCONNECTED},
};

constexpr NumberedText errorTexts[] = {
    {ERROR_PORT_ALREADY_OPEN, IDS_PORT_ALREADY_OPEN},
    {ERROR_DEVICE_DOES_NOT_EXIST, IDS_NO_SUCH_DEVICE},
    {ERROR_PORT_NOT_FOUND, IDS_PORT_NOT_FOUND},
    {ERROR_PORT_NOT_OPEN, IDS_PORT_NOT_OPEN},
    {ERROR_PORT_DISCONNECTED, IDS_PORT_DISCONNECTED},
    {ERROR_REMOTE_DISCONNECTION, IDS_REMOTE_DISCONNECTION},
    {ERROR_HARDWARE_FAILURE, IDS_HARDWARE_FAILURE},
    {ERROR_PORT_NOT_AVAILABLE, IDS_PORT_IN_USE},
    {ERROR_REQUEST_TIMEOUT, IDS_TIMED_OUT},
    {ERROR_PORT_NOT_CONFIGURED, IDS_PORT_NOT_CONFIGURED},
    {ERROR_DEVICE_NOT_READY, IDS_DEVICE_NOT_READY},
    {ERROR_NO_CONNECTION, IDS_CONNECTION_DROPPED},
    {ERROR_LINE_BUSY, IDS_LINE_BUSY},
    {ERROR_NO_ANSWER, IDS_NO_ANSWER},
    {ERROR_NO_CARRIER, IDS_NO_CARRIER},
    {ERROR_NO_DIALTONE, IDS_NO_DIAL_TONE},
    {ERROR_PPP_TIMEOUT, IDS_REMOTE_TIMEOUT},
    {ERROR_PROTOCOL_NOT_CONFIGURED, IDS_PROTOCOL_NOT_CONFIGURED},
};

// A miss gives 0, so no row may use 0 as its text.
template <std::size_t size>
int find(const NumberedText (&texts)[size], DWORD number) {
  const auto found = std::ranges::find(texts, number, &NumberedText::number);
  return found != std::end(texts) ? found->text : 0;
}

}  // namespace

int stateText(DWORD state, bool isPPPOE, bool isRegistration) {
  // These cases must come before the search, because the table has rows for the same states:
  // RASCS_ConnectDevice gives IDS_LOGGING_IN for PPPoE and IDS_DIALING otherwise.
  if (isPPPOE && state == RASCS_ConnectDevice) return IDS_LOGGING_IN;
  if (isPPPOE && state == RASCS_DeviceConnected) return IDS_LOGGED_IN;
  // The table would give IDS_VERIFYING here, so a registration has to leave before the search.
  if (isRegistration && state == RASCS_Authenticate) return 0;
  return find(stateTexts, state);
}

int errorText(DWORD rasError) { return find(errorTexts, rasError); }
