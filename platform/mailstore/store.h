// The mail store of a profile: a folder of the disk that holds mail folders, each with its
// messages. One session has one open store and in it one current folder. Callers of one session
// take turns (the suite has a lock for that); several programs may have one store open.
//
// Each operation is done as a whole or not at all, also when the program is killed or the disk is
// full. What is taken away goes only after everything that was added before lies safely on the
// disk. All operations return 0 or one of the results below.
#pragma once

#include <cstdint>

#include "platform/kernel/types.h"

inline constexpr int MAILSTORE_FAILED = 1;
inline constexpr int MAILSTORE_BAD_SESSION = 300;
inline constexpr int MAILSTORE_NO_STORE = 301;  // none there, or none open
inline constexpr int MAILSTORE_STORE_EXISTS = 302;
inline constexpr int MAILSTORE_NO_FOLDER = 303;  // unknown, or none open
inline constexpr int MAILSTORE_FOLDER_EXISTS = 304;
inline constexpr int MAILSTORE_NO_MESSAGE = 305;
inline constexpr int MAILSTORE_FILES_MISSING = 306;  // of a folder that the store knows
inline constexpr int MAILSTORE_DAMAGED = 307;
inline constexpr int MAILSTORE_DISK_FULL = 308;
inline constexpr int MAILSTORE_NO_FILE = 309;  // a file of the caller can't be read or made
inline constexpr int MAILSTORE_END = 310;      // no further message

class MailStoreSession;

inline constexpr DWORD mailFolderUserDataSize = 128;
// Path, ID and user data of a folder; returns 0 to go on.
using MAILSTORE_FOLDER_CALLBACK = int (*)(const char* path, DWORD folder, const BYTE* userData,
                                          void* context);

inline constexpr DWORD MAILSTORE_SENDER = 0;
inline constexpr DWORD MAILSTORE_TO = 1;
inline constexpr DWORD MAILSTORE_CC = 2;
inline constexpr DWORD MAILSTORE_BCC = 3;

// In these records an absent text is null, and a date without a year is none.
struct MAILSTORE_ADDRESS {
  const char* name;
  const char* address;
  DWORD kind;
  MAILSTORE_ADDRESS* next;
};

struct MAILSTORE_ATTACHMENT {
  const char* file;  // the content; in a record from the store, a file that lives as long as it
  const char* name;
  const char* htmlSource;  // how the HTML body refers to it; null for an ordinary attachment
  DWORD size;
  MAILSTORE_ATTACHMENT* next;
};

// What the owner of a message keeps with it.
struct MAILSTORE_EXTENSION {
  DWORD kind;
  DWORD size;
  const BYTE* data;
};

// A message that was composed here and isn't in the form of the internet yet.
struct MAILSTORE_BIN {
  MAILSTORE_ADDRESS* recipients;
  MAILSTORE_ADDRESS* sender;
  MAILSTORE_ATTACHMENT* attachments;
  const char* text;
  const char* html;
  const char* subject;
  SYSTEMTIME date;  // UTC
  MAILSTORE_EXTENSION* extension;
  const char* headers = nullptr;  // more lines that it goes out with: "Name: value\r\n"
};

inline constexpr DWORD MAILSTORE_RFC822 = 1;
inline constexpr DWORD MAILSTORE_STRUCTURED = 2;

// What a list shows of a message.
struct MAILSTORE_ENVELOPE {
  DWORD kind;  // MAILSTORE_RFC822 or MAILSTORE_STRUCTURED
  DWORD flags;
  DWORD size;
  DWORD attachmentCount;
  MAILSTORE_ADDRESS* sender;
  MAILSTORE_ADDRESS* recipients;
  const char* subject;
  SYSTEMTIME written;   // as the sender says; all three are UTC
  SYSTEMTIME received;  // by the mail server
  SYSTEMTIME added;     // to this store, or to its folder
  MAILSTORE_EXTENSION* extension;
};

// --- Session and store ---
MailStoreSession* MailStore_OpenSession();              // null: none could be made
int MailStore_CloseSession(MailStoreSession* session);  // closes its store
// The folder of the disk must exist. Leaves the store closed.
int MailStore_CreateStore(MailStoreSession* session, const char* diskFolder);
// Closes the store that was open. Doesn't mind when files of single mail folders are missing. A
// damaged list of folders is set aside ("mailstore.bad"); without a copy of it there is no store.
int MailStore_OpenStore(MailStoreSession* session, const char* diskFolder);
// Whether the list of folders was damaged, and an older copy has taken its place. Folders that are
// missing in it still have their files.
bool MailStore_IsRestored(MailStoreSession* session);
int MailStore_CloseStore(MailStoreSession* session);

// --- Folders: a path is a text that no other folder has; letter case counts ---
// IDs count from 1 and aren't given out again. `wantedFolder` brings a lost folder back under its
// old ID; 0 takes the next one.
int MailStore_CreateFolder(MailStoreSession* session, const char* path, const BYTE* userData,
                           DWORD* folder, DWORD wantedFolder = 0);
int MailStore_DeleteFolder(MailStoreSession* session, DWORD folder);
// Those below it, whose paths go on with a backslash, are renamed along with it.
int MailStore_RenameFolder(MailStoreSession* session, const char* oldPath, const char* newPath);
int MailStore_EnumFolders(MailStoreSession* session, MAILSTORE_FOLDER_CALLBACK callback,
                          void* context);
int MailStore_GetFolderUserData(MailStoreSession* session, DWORD folder, BYTE* userData);
int MailStore_SetFolderUserData(MailStoreSession* session, DWORD folder, const BYTE* userData);
// What deleted messages still take of the disk. Large ones leave it at once where it can do that.
int MailStore_GetDeletedBytes(MailStoreSession* session, DWORD folder, std::uint64_t* bytes);
// Frees the space of deleted messages. The others keep their IDs.
int MailStore_CompactFolder(MailStoreSession* session, DWORD folder);
// Makes a damaged folder whole again from what can be read of it.
int MailStore_RepairFolder(MailStoreSession* session, DWORD folder);

// --- The current folder ---
// Leaves the folder that was open before, and walks pass over deleted messages again.
int MailStore_OpenFolder(MailStoreSession* session, DWORD folder);
int MailStore_CloseFolder(MailStoreSession* session);
// 1: walks also visit deleted messages.
int MailStore_SetWalkMode(MailStoreSession* session, int mode);
// In the order of adding. What is changed or deleted meanwhile doesn't disturb the walk.
int MailStore_MoveFirst(MailStoreSession* session, DWORD* message);
int MailStore_MoveNext(MailStoreSession* session, DWORD* message);
// To the first one with a greater ID, so that a long walk can be done in parts.
int MailStore_MoveBehind(MailStoreSession* session, DWORD before, DWORD* message);

// The highest ID that a message of the current folder ever had; 0: it never had any. Less than it
// was when a failure of the power has taken the latest messages.
int MailStore_GetLastMessage(MailStoreSession* session, DWORD* message);

// --- Messages of the current folder. IDs count from 1 and aren't given out again ---
int MailStore_Seek(MailStoreSession* session, DWORD message, DWORD* flags);
int MailStore_SetFlags(MailStoreSession* session, DWORD message, DWORD flags);
// To be freed with MailStore_FreeEnvelope.
int MailStore_GetEnvelope(MailStoreSession* session, DWORD message, MAILSTORE_ENVELOPE** envelope);
void MailStore_FreeEnvelope(MAILSTORE_ENVELOPE* envelope);
// Marks it; compacting frees its space.
int MailStore_DeleteMessage(MailStoreSession* session, DWORD message);

// Many at once take much less time than one after the other.
// Into any folder, with their flags. `copies` gets an ID for each; 0: it isn't there, or damaged.
// `keepTimes`: those that were written here are as old there as they are here.
int MailStore_CopyMessages(MailStoreSession* session, const DWORD* messages, DWORD count,
                           DWORD folder, DWORD* copies, bool keepTimes = false);
// The same, and the originals go. Whatever happens meanwhile, no message stays in both folders.
int MailStore_MoveMessages(MailStoreSession* session, const DWORD* messages, DWORD count,
                           DWORD folder, DWORD* copies, bool keepTimes = false);
// All or none. Those that aren't there any more don't matter.
int MailStore_DeleteMessages(MailStoreSession* session, const DWORD* messages, DWORD count);

// Keeps a copy of the file, byte for byte.
int MailStore_AddMessage(MailStoreSession* session, const char* file, DWORD* message,
                         DWORD flags = 0);
// Both write a new file in the temporary folder, which the caller deletes, and put its path into
// `file`, which holds MAX_PATH bytes.
int MailStore_ExtractMessage(MailStoreSession* session, DWORD message, char* file);
int MailStore_GetRawHeader(MailStoreSession* session, DWORD message, char* file);

// The store copies what the record names, the attached files too. Once the folder is closed, the
// message outlasts a failure of the power.
int MailStore_AddBINMessage(MailStoreSession* session, const MAILSTORE_BIN* record, DWORD* message,
                            DWORD flags = 0);
// To be freed with MailStore_FreeBINMessage, which also deletes the files that it names.
int MailStore_GetBINMessage(MailStoreSession* session, DWORD message, MAILSTORE_BIN** record);
void MailStore_FreeBINMessage(MAILSTORE_BIN* record);
