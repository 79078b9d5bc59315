// What the settings of mail and browser share: which program the system opens a kind of address
// with, and how the chosen one is started.
#pragma once

#include "platform/classlib/classlib.h"

namespace prefskit {

// The suite's own command for mail ("MailClient") or web pages ("BrowserClient"); empty when the
// program is missing, or the Windows here is too old for it.
CString suiteCommand(LPCSTR valueName);
CString programOf(const CString& command);  // without quotes and arguments

// A registered client and what it needs to hear of an address while it runs.
struct AddressHandler {
  CString command;
  CString ddeCommand;
  CString ddeApplication;
  CString ddeTopic;
  CString icon;
};
void registerHandler(LPCSTR protocol, const AddressHandler& handler);
void announceAssociations();

// Which client the suite has made the default one last. A sign-on leaves it at that: since then
// people may have chosen another program, here or by the host's means.
bool wasMadeDefault(LPCSTR protocol, const CString& client);
void noteMadeDefault(LPCSTR protocol, const CString& client);

CString quoted(const CString& path);
// One argument of a command line, whatever an address from outside holds: quotes and control
// characters become "%22" and the like.
CString quotedAddress(const CString& address);

// Environment variables count in the program only. Returns when it is ready for the user.
bool startProgram(const CString& program, const CString& arguments);

}  // namespace prefskit
