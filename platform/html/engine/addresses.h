// The engine's names for addresses. It knows no drives, so the program's files and the
// control's own pages have schemes of their own: file:///C:/a.htm is disk:/C:/a.htm there,
// res://html.dll/a.htm is res:/html.dll/a.htm.
#pragma once

#include <QString>
#include <QUrl>
#include <string>

namespace platform::html {

inline constexpr char fileScheme[] = "disk";
// Of files whose scripts never run, as mails: they may name all others by their addresses.
inline constexpr char letterScheme[] = "letter";
// Films and sounds that a page may play, but whose dots and tones no script may read.
inline constexpr char filmScheme[] = "film";
inline constexpr char resourceScheme[] = "res";

QUrl engineAddress(const QString& address);
QString programAddress(const QUrl& address);
QString programAddress(const QString& address);

// A drive's letter is a scheme to the engine, as in src="C:\TEMP\P.GIF".
bool isDriveScheme(const QString& scheme);
QUrl asLetter(QUrl address);

// Neither a page nor a file, as a mail address.
bool isOtherPrograms(const QUrl& address);
bool isFileServers(const QUrl& address);  // of which the engine shows nothing
// "C:\TEMP\P.GIF" for an address of any of these kinds; empty: it is no file.
std::string filePathOf(const QUrl& address);

}  // namespace platform::html
