// Opening documents, programs and web addresses, by the commands that the registry keeps for their
// kinds. Where those name a program that isn't installed here, the host's own program for web
// pages or for that kind of document takes over. No text ever passes through a shell. What came
// from outside (platform/kernel/files/origin.h) starts a program only if the person says yes.
#pragma once

#include <functional>
#include <string>

#include "platform/kernel/types.h"

// ShellExecute and FindExecutable give more than 32 on success, else one of these or an error code
// such as ERROR_FILE_NOT_FOUND.
inline constexpr int SE_ERR_FNF = 2;
inline constexpr int SE_ERR_PNF = 3;
inline constexpr int SE_ERR_ACCESSDENIED = 5;
inline constexpr int SE_ERR_OOM = 8;
inline constexpr int SE_ERR_SHARE = 26;
inline constexpr int SE_ERR_ASSOCINCOMPLETE = 27;
inline constexpr int SE_ERR_DDETIMEOUT = 28;
inline constexpr int SE_ERR_DDEFAIL = 29;
inline constexpr int SE_ERR_DDEBUSY = 30;
inline constexpr int SE_ERR_NOASSOC = 31;
inline constexpr int SE_ERR_DLLNOTFOUND = 32;

// Without a verb: the default one of the file's class. Parameters are for programs only.
HINSTANCE ShellExecute(HWND owner, LPCSTR verb, LPCSTR file, LPCSTR parameters, LPCSTR folder,
                       int show);
// The program that opens a document; `result` holds MAX_PATH bytes.
HINSTANCE FindExecutable(LPCSTR file, LPCSTR folder, LPSTR result);

inline constexpr LONG SHCNE_ASSOCCHANGED = 0x08000000;
inline constexpr UINT SHCNF_IDLIST = 0x0000;
// Associations are read anew at every use and folders are watched, so this only tells the windows
// that may show them (WM_SETTINGCHANGE).
void SHChangeNotify(LONG event, UINT flags, LPCVOID item1, LPCVOID item2);

namespace platform {

// Opens a web address or a host file with the host's program for it; false when there is none.
// Tests put their own in its place.
using HostOpener = std::function<bool(const std::string& addressOrFile)>;
void setHostOpener(HostOpener opener);

// Whether opening the file may run what is in it, or in what it leads to.
bool opensAsCode(const std::string& file);

// An address that a page or another text of others holds. Where it leads to a program that isn't
// for the web or for mail, the person is asked first. False: there is no program for it.
bool openStrangersAddress(HWND owner, const std::string& address);

// What the registry says about a kind of file. `file` is a path or an extension.
std::string fileClassOf(const std::string& file);  // "txtfile"
// As the registry has it ("C:\Program Files\x.exe,2"), or what the class implies; the index is
// split off.
bool classIcon(const std::string& file, std::string& iconFile, int& index);
// Where the icon that a file shows is from: the file itself, its link, its kind, or the system's
// picture of a document or folder in "shell32.dll".
void fileIcon(const std::string& file, std::string& iconFile, int& index);

}  // namespace platform
