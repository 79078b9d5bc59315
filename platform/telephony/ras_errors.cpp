// The texts of dial-up errors.
#include "platform/telephony/phonebook.h"

namespace {

// One text for each error number, in rising order, so the place in the array is the number less
// RASBASE; the numbers at the line ends mark every tenth place. With 600 as the first, 676 sits at
// index 76, "The phone line is busy.", and the last text is 752. A new text therefore can't go in
// the middle without moving all later ones to wrong numbers. The text for 711 is written as two
// literals without a comma between them, which the compiler joins into one entry. Some entries,
// such as 711 and 728, speak of the Linux system underneath, its groups or its kernel.
constexpr const char* texts[] = {
    "The operation is still going on.",  // 600
    "The port handle is invalid.",
    "The port is already open.",
    "The buffer is too small.",
    "Wrong information was specified.",
    "The settings of the port can't be changed.",
    "The port is not connected.",
    "The event is invalid.",
    "The device does not exist.",
    "The device type does not exist.",
    "The buffer is invalid.",  // 610
    "The route is not available.",
    "The route is not allocated.",
    "The compression that was asked for is invalid.",
    "There are not enough buffers.",
    "The port was not found.",
    "A request is still waiting.",
    "The port or device is already disconnecting.",
    "The port is not open.",
    "The port is disconnected.",
    "There are no endpoints.",  // 620
    "The phone book can't be opened.",
    "The phone book can't be loaded.",
    "There is no such entry in the phone book.",
    "The phone book can't be written.",
    "The phone book is damaged.",
    "A text can't be loaded.",
    "The key was not found.",
    "The connection was closed.",
    "The connection was closed by the remote computer.",
    "The modem or another device failed.",  // 630
    "The connection was closed by the user.",
    "The size of the record is wrong.",
    "The modem or another device is already in use or is not configured.",
    "Your computer could not be registered on the remote network.",
    "An unknown error occurred.",
    "The wrong device is attached to the port.",
    "A text could not be converted.",
    "The request has timed out.",
    "No network address was available.",
    "A network error occurred.",  // 640
    "The server has no more resources.",
    "One of your computer's names is already in use on the remote network.",
    "A network adapter at the server failed.",
    "You will not receive network messages.",
    "An internal error occurred while you were logged on.",
    "The account may not log on at this time of day.",
    "The account is disabled.",
    "The password has expired.",
    "The account may not dial in.",
    "The remote server does not respond.",  // 650
    "The modem or another device reported an error.",
    "The modem gave an answer that is not known.",
    "A macro of the device was not found.",
    "A macro of the device is not defined.",
    "A message of the device has no macro.",
    "The device lacks a macro for its default.",
    "The device's file could not be opened.",
    "The device name is too long.",
    "The device name is not known.",
    "The device's file has no answers.",  // 660
    "The device's file lacks a command.",
    "A wrong macro was set for the device.",
    "The device type is not known.",
    "There is not enough memory.",
    "The modem or another device is not configured.",
    "The modem or another device is not ready.",
    "The device's file can't be read.",
    "The connection was dropped.",
    "The usage in the device's file is wrong.",
    "A section of the device's file can't be read.",  // 670
    "The device type can't be read.",
    "The device name can't be read.",
    "The usage can't be read.",
    "The highest connection speed can't be read.",
    "The highest carrier speed can't be read.",
    "The phone line is busy.",
    "A person answered instead of a modem.",
    "There is no answer.",
    "No carrier was detected.",
    "There is no dial tone.",  // 680
    "The modem reported a general error.",
    "A section name can't be written.",
    "The device type can't be written.",
    "The device name can't be written.",
    "The highest connection speed can't be written.",
    "The highest carrier speed can't be written.",
    "The usage can't be written.",
    "The defaults can't be written.",
    "The default can't be read.",
    "The device's file is empty.",  // 690
    "Access was denied because the user name or the password is not valid.",
    "The port or the attached device failed.",
    "The macro is not binary.",
    "The port's settings were not found.",
    "Calls over a modem or a DSL line need the Debian packages ppp and quorvanta.",
    "The dialing service has already started.",
    "The answers of the device go round in a circle.",
    "An answer of the device is not known.",
    "The device's answer is too long.",
    "The command to the device is too long.",  // 700
    "The device uses a speed that the port does not know.",
    "The device answered when nothing was expected.",
    "The connection needs the user, but the program does not allow that.",
    "The callback number is invalid.",
    "The state of the log-on is invalid.",
    "The port's first speed can't be written.",
    "The packet network reported a fault.",
    "The account has expired.",
    "The password could not be changed.",
    "Too many errors occurred on the line.",  // 710
    "You may not call from this computer yet: ask its administrator to add you to the groups dip and "
    "dialout, then log in again.",
    "The port for both directions is not available yet.",
    "No ISDN line is active.",
    "No ISDN channel is available.",
    "The line has too many errors.",
    "The address settings are not usable.",
    "No network addresses are left.",
    "The remote computer did not answer in time.",
    "The remote computer ended the connection.",
    "Your computer and the remote one have no network protocol in common.",  // 720
    "The remote computer does not answer.",
    "The remote computer sent something invalid.",
    "The phone number with its prefixes is too long.",
    "The network protocol can't dial out on this port.",
    "The network protocol can't be called on this port.",
    "The network protocol can dial out on one port only.",
    "The network settings can't be read.",
    "This computer's kernel has no support for dial-up connections.",
    "This kind of connection needs the Internet protocol.",
    "The computer's registration has not finished.",  // 730
    "The protocol is not configured.",
    "Your computer and the remote one could not agree on the connection.",
    "Your computer and the remote one could not agree on a protocol.",
    "The remote computer ended the protocol of the connection.",
    "The remote computer refused the address that was asked for.",
    "The remote computer ended the network protocol.",
    "The line leads back to this computer.",
    "The remote computer gave no address.",
    "The log-on name of this computer can't be used there.",
    "The telephone settings of the device are not usable.",  // 740
    "This computer can't encipher the connection as required.",
    "The remote computer can't encipher the connection.",
    "The remote computer requires an enciphered connection.",
    "The network number is in use on the remote side.",
    "A message inside the dialing service is invalid.",
    "The dialing service is not ready yet.",
    "The port has no network part.",
    "The dialing service did not answer in time.",
    "The phone number is not usable.",
    "The dialing service lacks a part.",  // 750
    "The callback number contains characters that can't be dialed.",
    "The log-on script has an error.",
};
// Ties the table to the range that RasGetErrorString accepts, so that its index can't run past the
// end. From 600 to 752 both ends count, which makes 753 - 600 = 153 texts. A dropped line, an
// extra one or a forgotten comma, which would join two neighbours into one, changes the count and
// stops the build. Two texts that have changed places keep the count and go unnoticed here, so the
// order needs care by hand.
static_assert(std::size(texts) == RASBASEEND - RASBASE + 1);

}  // namespace

// Looks the text up by its number and copies it with a closing zero into the caller's buffer,
// whose size counts that zero. The result is 0 or an error code, and the buffer is written on
// success alone: both checks come before the first byte is copied. The table is constant and no
// state is kept, so calls from several threads don't disturb each other as long as each has its
// own buffer.
DWORD RasGetErrorString(UINT error, LPSTR text, DWORD size) {
  // This has to come before the subtraction below: the number is unsigned, so 599 - 600 would wrap
  // round to a huge index instead of a negative one. Both ends of the range are valid, while 599
  // and 753 are refused, as is a null buffer.
  if (!text || error < RASBASE || error > RASBASEEND) return ERROR_INVALID_PARAMETER;
  // The view measures the literal up to its closing zero and doesn't copy it. The length leaves
  // the zero out, which the next two steps rely on.
  const std::string_view found = texts[error - RASBASE];
  // Equal sizes are refused too, because the closing zero needs one more byte. "The phone line is
  // busy." has 23 characters: a size of 24 is enough, 23 is not. A size of 0 fails here for every
  // text, so nothing is written to an empty buffer. The caller isn't told how much room was
  // needed.
  if (found.size() >= size) return ERROR_INSUFFICIENT_BUFFER;
  // A view's copy adds no closing zero but returns how many characters it wrote. That count is the
  // index of the byte just behind them: for 23 characters the zero goes to text[23], the last byte
  // of a buffer of 24.
  text[found.copy(text, found.size())] = '\0';
  return 0;
}
