// The pages that the control shows by itself, when a load failed or was refused.
#pragma once

#include <QString>

namespace platform::html {

inline constexpr char ownPagesModule[] = "html.dll";

// What was wrong, as the error page's address names it after a question mark. Empty: the server or
// the connection.
inline constexpr char faultEnded[] = "ended";             // the page's process
inline constexpr char faultFileServer[] = "file-server";  // FTP
QString faultOf(int error);                               // the engine's number
QString faultOfAnswer(int status);                        // of a server that sent no page with it

// "dnserror.htm" or "navcancl.htm", for the address that was wanted.
QString ownPage(const QString& name, const QString& fault, const QString& wanted);

}  // namespace platform::html
