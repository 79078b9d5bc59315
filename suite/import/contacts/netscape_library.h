// What the import uses of the library with which Netscape opens its address books. All functions
// give 0 on success; texts and books that they hand out are freed with NAB_FreeMemory.
#pragma once

#include "platform/kernel/types.h"

struct NabBook {
  char fileName[MAX_PATH];
};

extern "C" {

int NAB_Open(DWORD* connection, const char* user);
int NAB_Close(DWORD connection);
int NAB_GetDefaultAddressBook(DWORD connection, NabBook** book);
// A person as lines of LDIF: "attribute: value".
int NAB_GetFirstAddressBookEntry(DWORD connection, const NabBook* book, char** person);
int NAB_GetNextAddressBookEntry(DWORD connection, const NabBook* book, char** person);
int NAB_FreeMemory(void* memory);

}  // extern "C"
