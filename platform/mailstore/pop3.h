// Fetches mail from a POP3 server. A client is a number that POP3_Create gives out; one thread
// uses it, and any other may cancel it. All operations return 0, one of the results below or
// another number when they fail.
#pragma once

#include "platform/kernel/types.h"

inline constexpr int POP3_REFUSED = 200;    // by the server
inline constexpr int POP3_BAD_REPLY = 201;  // it says what no server may
inline constexpr int POP3_NO_FILE = 202;    // the message can't be written to the disk
inline constexpr int POP3_CANCELLED = 207;
inline constexpr int POP3_NOT_TRUSTED = 208;    // the server can't prove whose it is
inline constexpr int POP3_NOT_ENCRYPTED = 209;  // which the port asks for
inline constexpr int POP3_TIMED_OUT = 10060;

inline constexpr int POP3_PROGRESS_BYTES = 2;  // of a message, so far and in all
inline constexpr int POP3_PROGRESS_REPLY = 4;  // a line of the server's, in `text`
// Called on the client's thread. Another answer than 0 cancels the operation at work.
using POP3_PROGRESS_CALLBACK = int (*)(const char* text, int kind, DWORD current, DWORD total,
                                       void* context);

struct POP3_UIDL {
  int number;
  const char* uniqueId;
  POP3_UIDL* next;
};

struct POP3_MESSAGE {
  int number;
  DWORD size;
  POP3_MESSAGE* next;
};

int POP3_Create();  // -1: none could be made
// Breaks the connection off when it is still there: the server then deletes nothing.
void POP3_Destroy(int client);
// How long the server may be silent.
int POP3_SetTimeout(int client, DWORD seconds);
int POP3_SetProgressCallback(int client, POP3_PROGRESS_CALLBACK callback, void* context);
// Ends the operation at work and all later ones, from any thread.
void POP3_Cancel(int client);

// The connection is encrypted when the server can do that, and always on port 995.
int POP3_OpenConnection(int client, const char* server, int port);
int POP3_Login(int client, const char* account, const char* password);
int POP3_GetStatus(int client, int* count, DWORD* size);
int POP3_GetMessageSize(int client, int number, DWORD* size);
// `buffer` holds `*length` bytes; `*length` becomes that of the text.
int POP3_GetUIDL(int client, int number, char* buffer, DWORD* length);
// Lists, to be freed by the caller; null when the server has no messages.
int POP3_GetUIDLList(int client, POP3_UIDL** list);
void POP3_FreeUIDLList(POP3_UIDL* list);
int POP3_GetMessageList(int client, POP3_MESSAGE** list);
void POP3_FreeMessageList(POP3_MESSAGE* list);
// The messages that will be retrieved next, in this order: a server that can do so sends them
// without a pause in between.
int POP3_AnnounceMessages(int client, const int* numbers, DWORD count);
// The same for those whose headers alone will be asked for: POP3_GetMessageTop without body lines.
int POP3_AnnounceHeaders(int client, const int* numbers, DWORD count);
// Both write a new file in the temporary folder, which the caller deletes, and put its path into
// `file`, which holds MAX_PATH bytes.
int POP3_RetrieveMessage(int client, int number, char* file);
int POP3_GetMessageTop(int client, int number, int bodyLines, char* file);
// The server deletes it when the client quits, which happens only after all mail stores of this
// program lie safely on the disk. While announced messages are on their way, a refusal is the
// result of POP3_Quit.
int POP3_DeleteMessage(int client, int number);
// Many at once, without a pause where the server allows it. POP3_REFUSED: one of them stays there.
int POP3_DeleteMessages(int client, const int* numbers, DWORD count);
int POP3_Quit(int client);
