/*
 * Gives the error codes of WinINet their English texts by handing one table to the registry of
 * system messages. Nothing here is called from elsewhere: the work is done by the initializer of a
 * constant, when the program or library that holds it is loaded. On Windows these codes, which
 * begin at 12000, have their texts in wininet.dll and not in the system's own table, so they are
 * entered under the name of that module.
 */
#include "platform/internet/internet_errors.h"

#include "platform/kernel/modules/modules.h"

namespace platform {
namespace {

// Each code stands here once, with a whole sentence that has no full stop and no place to fill in,
// so a text can be shown as it is. A code that is missing gets no text from this table. The
// failures of a certificate are kept apart, since date, name, issuer and revocation ask for
// different answers from the user. For the extended error the text only says that the server sent
// more; in WinINet InternetGetLastResponseInfo gives the server's own words. The array lives as
// long as the program, so references to it stay valid.
constexpr SystemMessage messages[] = {
    {ERROR_INTERNET_OUT_OF_HANDLES, "No more Internet handles are available"},
    {ERROR_INTERNET_TIMEOUT, "The operation timed out"},
    {ERROR_INTERNET_EXTENDED_ERROR, "The server returned extended information"},
    {ERROR_INTERNET_INTERNAL_ERROR, "An internal error occurred in the Internet library"},
    {ERROR_INTERNET_INVALID_URL, "The address is invalid"},
    {ERROR_INTERNET_UNRECOGNIZED_SCHEME, "The address does not use a known protocol"},
    {ERROR_INTERNET_NAME_NOT_RESOLVED, "The server name or address could not be resolved"},
    {ERROR_INTERNET_PROTOCOL_NOT_FOUND, "The protocol of the address could not be found"},
    {ERROR_INTERNET_INVALID_OPTION, "The option is invalid"},
    {ERROR_INTERNET_BAD_OPTION_LENGTH, "The length is incorrect for the option"},
    {ERROR_INTERNET_OPTION_NOT_SETTABLE, "The option cannot be set"},
    {ERROR_INTERNET_SHUTDOWN, "The Internet library has been shut down"},
    {ERROR_INTERNET_INCORRECT_USER_NAME, "The user name is not correct"},
    {ERROR_INTERNET_INCORRECT_PASSWORD, "The password is not correct"},
    {ERROR_INTERNET_LOGIN_FAILURE, "The server did not accept the login"},
    {ERROR_INTERNET_INVALID_OPERATION, "The operation is invalid"},
    {ERROR_INTERNET_OPERATION_CANCELLED, "The operation has been cancelled"},
    {ERROR_INTERNET_INCORRECT_HANDLE_TYPE, "The handle is of the wrong type for this operation"},
    {ERROR_INTERNET_INCORRECT_HANDLE_STATE, "The handle is in the wrong state for this operation"},
    {ERROR_INTERNET_NOT_PROXY_REQUEST, "The request cannot be made by way of a proxy"},
    {ERROR_INTERNET_REGISTRY_VALUE_NOT_FOUND, "A registry value could not be found"},
    {ERROR_INTERNET_BAD_REGISTRY_PARAMETER, "A registry value is invalid"},
    {ERROR_INTERNET_NO_DIRECT_ACCESS, "Direct access to the Internet is not possible"},
    {ERROR_INTERNET_NO_CONTEXT, "No context value was given"},
    {ERROR_INTERNET_NO_CALLBACK, "No status callback was given"},
    {ERROR_INTERNET_REQUEST_PENDING, "Other requests are still at work"},
    {ERROR_INTERNET_INCORRECT_FORMAT, "The format is not correct"},
    {ERROR_INTERNET_ITEM_NOT_FOUND, "The requested item could not be found"},
    {ERROR_INTERNET_CANNOT_CONNECT, "A connection with the server could not be established"},
    {ERROR_INTERNET_CONNECTION_ABORTED, "The connection with the server was ended abnormally"},
    {ERROR_INTERNET_CONNECTION_RESET, "The connection with the server was reset"},
    {ERROR_INTERNET_FORCE_RETRY, "The request must be tried again"},
    {ERROR_INTERNET_HANDLE_EXISTS, "The handle already exists"},
    {ERROR_INTERNET_SEC_CERT_DATE_INVALID,
     "The date in the server's certificate is invalid or has expired"},
    {ERROR_INTERNET_SEC_CERT_CN_INVALID, "The server's certificate was issued for another name"},
    {ERROR_INTERNET_INVALID_CA,
     "The server's certificate comes from an authority that is unknown or not trusted"},
    {ERROR_FTP_TRANSFER_IN_PROGRESS, "A transfer is already in progress"},
    {ERROR_FTP_DROPPED, "The FTP session was ended"},
    {ERROR_FTP_NO_PASSIVE_MODE, "Passive mode is not available on the server"},
    {ERROR_HTTP_HEADER_NOT_FOUND, "The requested header was not found"},
    {ERROR_HTTP_DOWNLEVEL_SERVER, "The server does not support the requested protocol level"},
    {ERROR_HTTP_INVALID_SERVER_RESPONSE, "The server's answer was invalid or not understood"},
    {ERROR_HTTP_INVALID_HEADER, "The HTTP header is invalid"},
    {ERROR_HTTP_HEADER_ALREADY_EXISTS, "The HTTP header already exists"},
    {ERROR_HTTP_REDIRECT_FAILED, "The request was sent on to a place that cannot be used"},
    {ERROR_INTERNET_SECURITY_CHANNEL_ERROR, "The secure connection could not be set up"},
    {ERROR_INTERNET_DISCONNECTED, "There is no connection to the Internet"},
    {ERROR_INTERNET_SERVER_UNREACHABLE, "The server cannot be reached"},
    {ERROR_INTERNET_SEC_INVALID_CERT, "The server's certificate is invalid"},
    {ERROR_INTERNET_SEC_CERT_REVOKED, "The server's certificate has been revoked"},
};

// The value itself isn't read here; the constant exists so that the call runs during static
// initialization. Code that asks for a text from another static initializer may run earlier, as
// the order between translation units isn't fixed. In a static library the linker takes this
// object only if something else needs it or it is linked as a whole.
const bool registered = registerSystemMessages("WININET", messages);

}  // namespace
}  // namespace platform
