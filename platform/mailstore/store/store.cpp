/*
 * Offers a mail store to callers as plain functions on a session, which holds the open store, the
 * number of the open folder and the place of the walk through its messages. The work of nearly all
 * of them goes through run(), which turns a StoreFailure into a result code. A store must be open
 * before anything is done in it, and the functions for messages need an open folder too. Where
 * messages or folders are taken away, settleAll() comes first or the store settles by itself, so
 * that copies are on the disk before their originals go.
 */
#include "platform/mailstore/store.h"

#include <fcntl.h>

#include <algorithm>
#include <exception>
#include <new>
#include <string_view>

#include "platform/kernel/files/files.h"
#include "platform/mailstore/store/settling.h"
#include "platform/mailstore/store/store_files.h"
#include "platform/mailstore/store/structured_message.h"
#include "platform/mailstore/temporary_file.h"

using platform::Descriptor;
using platform::mail::MailFolder;
using platform::mail::MessageFile;
using platform::mail::StoreFailure;
using platform::mail::StoreFiles;
using platform::mail::TemporaryFile;

class MailStoreSession {
 public:
  // The host path as hostFolderOf() gives it, kept to recognize a store that is opened twice.
  std::string diskFolder;
  std::unique_ptr<StoreFiles> store;
  DWORD folder = 0;  // 0: none is open
  // Whether the walk gives deleted messages too.
  bool withDeleted = false;
  DWORD position = 0;              // the message that the walk came to
  bool composedUnsettled = false;  // a message that exists nowhere else

  // Operations reach the store through here first, so that a session without one ends with
  // MAILSTORE_NO_STORE and not with a null pointer.
  StoreFiles& openStore() const {
    if (!store) throw StoreFailure{MAILSTORE_NO_STORE};
    return *store;
  }
  // The session keeps only the number and asks the store for the folder at each call. So a damaged
  // folder can count as open and fail when it is used.
  MailFolder& openFolder() const {
    if (!folder) throw StoreFailure{MAILSTORE_NO_FOLDER};
    return openStore().folder(folder);
  }
  // Place and mode belong to one walk through one folder. composedUnsettled stays as it is, since
  // its message must still be settled.
  void leaveFolder() {
    folder = 0;
    position = 0;
    withDeleted = false;
  }
};

namespace {

// Stands for all that a damaged folder can't tell.
constexpr DWORD damagedMessage = 0xFFFFFFFE;

// A string_view can't be made from a null pointer, so null counts as empty text.
std::string_view viewOf(const char* text) { return text ? text : ""; }

// Takes mailFolderUserDataSize bytes whatever they are, zeros included; the caller's block must be
// that long. It is a view, not a copy.
std::string_view userDataFrom(const BYTE* userData) {
  return {reinterpret_cast<const char*>(userData), mailFolderUserDataSize};
}

// The session's operation, with its failure as the result.
template <class Operation>
int run(MailStoreSession* session, Operation operation) {
  // Checked here for all operations, so that they may use the session without a test of their own.
  if (!session) return MAILSTORE_BAD_SESSION;
  try {
    operation(*session);
    return 0;
  } catch (const StoreFailure& failure) {
    return failure.result;
  } catch (const std::exception&) {  // more than the memory holds
    return MAILSTORE_FAILED;
  }
}

// Before anything is taken away that may have been copied.
void settleAll() {
  // The list of unsettled files belongs to the whole process, so additions of other sessions are
  // waited for as well.
  if (!platform::mail::settleAdditions()) throw StoreFailure{MAILSTORE_FAILED};
}

std::string hostFolderOf(const char* diskFolder) {
  const std::string folder = platform::hostPath(std::string(viewOf(diskFolder)));
  // With an empty path, the names of the store's files would be looked for in the root of the
  // host.
  if (folder.empty()) throw StoreFailure{MAILSTORE_NO_STORE};
  return folder;
}

// One step of the walk to the next message behind `from`, which also becomes the session's
// position. With the IDs 3 and 7, from 0 it comes to 3, from 3 to 7, and from 7 to 0, which is
// told as MAILSTORE_END.
int moveOn(MailStoreSession* session, DWORD from, DWORD* message) {
  return run(session, [&](MailStoreSession& own) {
    try {
      own.position = own.openFolder().next(from, own.withDeleted);
    } catch (const StoreFailure& failure) {
      // A damaged folder ends with a message that can't be read, so that whoever looks at the
      // messages learns of it.
      if (failure.result != MAILSTORE_DAMAGED) throw;
      // The first failure gives damagedMessage as if it were a message. Asked again from there it
      // gives 0, so the walk ends instead of giving the same number for ever.
      own.position = from == damagedMessage ? 0 : damagedMessage;
    }
    if (!own.position) {
      // If 0 stayed here, the next MailStore_MoveNext would start again with the first message.
      own.position = damagedMessage;
      throw StoreFailure{MAILSTORE_END};
    }
    *message = own.position;
  });
}

void writeTo(TemporaryFile& file, std::string_view piece) {
  if (!file.write(piece)) throw StoreFailure{platform::mail::resultFromErrno()};
}

// Returns the file so that the check can stand within a call, as in MailStore_GetRawHeader.
TemporaryFile& opened(TemporaryFile& file) {
  if (!file.isOpen()) throw StoreFailure{MAILSTORE_NO_FILE};
  return file;
}

// A mail that makes no sense to anybody is kept all the same.
platform::mail::Summary summaryIfReadable(int file) {
  // Any failure of the parser gives an empty summary, so that the message can still be added.
  try {
    return summaryOf(platform::mail::ParsedMail(file));
  } catch (const std::exception&) {
    return {};
  }
}

}  // namespace

// Null when memory is short; run() then answers MAILSTORE_BAD_SESSION to calls with it.
MailStoreSession* MailStore_OpenSession() { return new (std::nothrow) MailStoreSession; }

int MailStore_CloseSession(MailStoreSession* session) {
  // Must come before the delete, as it works on the session. The session goes whatever the result
  // is, so after a refusal of the disk it can't be closed again. That no store was open is no
  // failure here.
  const int result = MailStore_CloseStore(session);
  delete session;
  return result == MAILSTORE_NO_STORE ? 0 : result;
}

int MailStore_CreateStore(MailStoreSession* session, const char* diskFolder) {
  return run(session, [&](MailStoreSession&) { StoreFiles::create(hostFolderOf(diskFolder)); });
}

int MailStore_OpenStore(MailStoreSession* session, const char* diskFolder) {
  return run(session, [&](MailStoreSession& own) {
    const std::string folder = hostFolderOf(diskFolder);
    // The open folder and the walk go on undisturbed when the same store is asked for again.
    if (own.store && own.diskFolder == folder) return;
    // Opened before the old store is closed, so that after a failure the session still has the old
    // one.
    auto store = StoreFiles::open(folder);
    if (own.store) MailStore_CloseStore(session);
    own.store = std::move(store);
    own.diskFolder = folder;
  });
}

// Tells whether the list of folders had to be taken from its copy when the store was opened. False
// without a session or a store.
bool MailStore_IsRestored(MailStoreSession* session) {
  return session && session->store && session->store->isRestored();
}

int MailStore_CloseStore(MailStoreSession* session) {
  return run(session, [&](MailStoreSession& own) {
    // Only for its failure: without a store the call ends here with MAILSTORE_NO_STORE.
    own.openStore();
    own.leaveFolder();
    own.store.reset();
    own.composedUnsettled = false;
    // Last, so that the session has left the store even when the disk refuses and the result tells
    // of it.
    settleAll();
  });
}

// With 0 as `wantedFolder` the store chooses the number. `*folder` is written only on success.
int MailStore_CreateFolder(MailStoreSession* session, const char* path, const BYTE* userData,
                           DWORD* folder, DWORD wantedFolder) {
  return run(session, [&](MailStoreSession& own) {
    *folder = own.openStore().createFolder(viewOf(path), userDataFrom(userData), wantedFolder);
  });
}

int MailStore_DeleteFolder(MailStoreSession* session, DWORD folder) {
  return run(session, [&](MailStoreSession& own) {
    // The folder may hold originals whose copies in another folder are not on the disk yet.
    settleAll();
    own.openStore().deleteFolder(folder);
    // Otherwise the session would go on with the number of a folder that is gone.
    if (own.folder == folder) own.leaveFolder();
  });
}

int MailStore_RenameFolder(MailStoreSession* session, const char* oldPath, const char* newPath) {
  return run(session, [&](MailStoreSession& own) {
    own.openStore().renameFolder(viewOf(oldPath), viewOf(newPath));
  });
}

int MailStore_EnumFolders(MailStoreSession* session, MAILSTORE_FOLDER_CALLBACK callback,
                          void* context) {
  return run(session, [&](MailStoreSession& own) { own.openStore().enumerate(callback, context); });
}

int MailStore_GetFolderUserData(MailStoreSession* session, DWORD folder, BYTE* userData) {
  return run(session, [&](MailStoreSession& own) {
    // Copies no more bytes than are stored and adds no zero at the end.
    own.openStore().userDataOf(folder).copy(reinterpret_cast<char*>(userData),
                                            mailFolderUserDataSize);
  });
}

int MailStore_SetFolderUserData(MailStoreSession* session, DWORD folder, const BYTE* userData) {
  return run(session, [&](MailStoreSession& own) {
    own.openStore().setUserData(folder, userDataFrom(userData));
  });
}

int MailStore_GetDeletedBytes(MailStoreSession* session, DWORD folder, std::uint64_t* bytes) {
  return run(session, [&](MailStoreSession& own) {
    *bytes = own.openStore().folder(folder).deletedBytes();
  });
}

int MailStore_CompactFolder(MailStoreSession* session, DWORD folder) {
  return run(session, [&](MailStoreSession& own) {
    // What compacting takes away can't be brought back, so copies of it must be on the disk
    // before.
    settleAll();
    own.openStore().compactFolder(folder);
  });
}

int MailStore_RepairFolder(MailStoreSession* session, DWORD folder) {
  return run(session, [&](MailStoreSession& own) { own.openStore().repairFolder(folder); });
}

int MailStore_OpenFolder(MailStoreSession* session, DWORD folder) {
  return run(session, [&](MailStoreSession& own) {
    // Comes first, so after a failure no folder is open, not even the one before.
    own.leaveFolder();
    try {
      own.openStore().folder(folder);
    } catch (const StoreFailure& failure) {
      if (failure.result != MAILSTORE_DAMAGED) throw;  // the walk will tell
    }
    own.folder = folder;
  });
}

int MailStore_CloseFolder(MailStoreSession* session) {
  return run(session, [&](MailStoreSession& own) {
    own.leaveFolder();
    // Closing waits for the disk only if a composed message was added since the last wait here.
    // The mark is cleared before the wait, so a refusal is reported once.
    if (std::exchange(own.composedUnsettled, false)) settleAll();
  });
}

int MailStore_SetWalkMode(MailStoreSession* session, int mode) {
  // Any mode but 1 leaves deleted messages out.
  return run(session, [&](MailStoreSession& own) { own.withDeleted = mode == 1; });
}

int MailStore_MoveFirst(MailStoreSession* session, DWORD* message) {
  return moveOn(session, 0, message);
}

int MailStore_MoveNext(MailStoreSession* session, DWORD* message) {
  // A null session gets 0 here only to reach run(), which rejects it.
  return moveOn(session, session ? session->position : 0, message);
}

// Sets the position too, so MailStore_MoveNext goes on from the message found here.
int MailStore_MoveBehind(MailStoreSession* session, DWORD before, DWORD* message) {
  return moveOn(session, before, message);
}

int MailStore_GetLastMessage(MailStoreSession* session, DWORD* message) {
  return run(session, [&](MailStoreSession& own) { *message = own.openFolder().lastId(); });
}

int MailStore_Seek(MailStoreSession* session, DWORD message, DWORD* flags) {
  // The walk stays where it was: only the flags are looked up.
  return run(session, [&](MailStoreSession& own) { *flags = own.openFolder().flagsOf(message); });
}

int MailStore_SetFlags(MailStoreSession* session, DWORD message, DWORD flags) {
  return run(session, [&](MailStoreSession& own) {
    // For its checks alone. The change goes through the store and not the folder, because the
    // store can fall back on its spare room.
    own.openFolder();
    own.store->setFlags(own.folder, message, flags);
  });
}

int MailStore_GetEnvelope(MailStoreSession* session, DWORD message, MAILSTORE_ENVELOPE** envelope) {
  *envelope = nullptr;
  return run(session,
             [&](MailStoreSession& own) { *envelope = own.openFolder().envelopeOf(message); });
}

void MailStore_FreeEnvelope(MAILSTORE_ENVELOPE* envelope) {
  platform::mail::freeEnvelope(envelope);
}

int MailStore_DeleteMessage(MailStoreSession* session, DWORD message) {
  return run(session, [&](MailStoreSession& own) {
    settleAll();
    own.openFolder().flagsOf(message);  // it must be there
    own.store->removeMessages(own.folder, {&message, 1});
  });
}

int MailStore_CopyMessages(MailStoreSession* session, const DWORD* messages, DWORD count,
                           DWORD folder, DWORD* copies, bool keepTimes) {
  return run(session, [&](MailStoreSession& own) {
    own.openFolder();
    // Both are held as shared pointers, since fetching the target may drop the source from the
    // store's open folders.
    const auto source = own.store->sharedFolder(own.folder);
    const auto target = own.store->sharedFolder(folder);
    // `copies` needs room for `count` numbers, in the order of `messages`; 0 stands for a message
    // that wasn't copied.
    std::ranges::copy(target->addCopies(*source, {messages, count}, keepTimes), copies);
  });
}

int MailStore_MoveMessages(MailStoreSession* session, const DWORD* messages, DWORD count,
                           DWORD folder, DWORD* copies, bool keepTimes) {
  return run(session, [&](MailStoreSession& own) {
    own.openFolder();
    // No settleAll() here: moveMessages() settles between copying and removing.
    std::ranges::copy(own.store->moveMessages(own.folder, {messages, count}, folder, keepTimes),
                      copies);
  });
}

int MailStore_DeleteMessages(MailStoreSession* session, const DWORD* messages, DWORD count) {
  return run(session, [&](MailStoreSession& own) {
    settleAll();
    // The numbers aren't looked up one by one first, as MailStore_DeleteMessage does with its
    // single one.
    own.openFolder();
    own.store->removeMessages(own.folder, {messages, count});
  });
}

int MailStore_AddMessage(MailStoreSession* session, const char* file, DWORD* message, DWORD flags) {
  return run(session, [&](MailStoreSession& own) {
    const Descriptor source(
        ::open(platform::hostPath(std::string(viewOf(file))).c_str(), O_RDONLY | O_CLOEXEC));
    if (!source) throw StoreFailure{MAILSTORE_NO_FILE};
    *message = own.openFolder().add(MAILSTORE_RFC822, flags, summaryIfReadable(source.number()),
                                    [&](const MessageFile::Sink& sink) {
                                      // A file that could be read only in part must not become a
                                      // message, so the failure goes up through add().
                                      if (!platform::mail::readAll(source.number(), sink))
                                        throw StoreFailure{MAILSTORE_NO_FILE};
                                    });
  });
}

int MailStore_ExtractMessage(MailStoreSession* session, DWORD message, char* file) {
  return run(session, [&](MailStoreSession& own) {
    MailFolder& folder = own.openFolder();
    TemporaryFile target;
    opened(target);
    folder.copyContent(message, [&](std::string_view piece) { writeTo(target, piece); });
    // Only now, with the whole content written, does the caller get the file.
    target.handOver(file);
  });
}

int MailStore_GetRawHeader(MailStoreSession* session, DWORD message, char* file) {
  return run(session, [&](MailStoreSession& own) {
    MailFolder& folder = own.openFolder();
    // headerOf() gets a way to read pieces, so the message needn't be loaded as a whole.
    const std::string header =
        platform::mail::headerOf([&](std::uint64_t position, std::size_t size) {
          return folder.read(message, position, size);
        });
    TemporaryFile target;
    writeTo(opened(target), header);
    target.handOver(file);
  });
}

int MailStore_AddBINMessage(MailStoreSession* session, const MAILSTORE_BIN* record, DWORD* message,
                            DWORD flags) {
  return run(session, [&](MailStoreSession& own) {
    *message = own.openFolder().add(
        MAILSTORE_STRUCTURED, flags, platform::mail::summaryOf(*record),
        [&](const MessageFile::Sink& sink) { platform::mail::writeStructured(*record, sink); });
    // Set only after add() has succeeded; MailStore_CloseFolder then waits for the disk.
    own.composedUnsettled = true;
  });
}

int MailStore_GetBINMessage(MailStoreSession* session, DWORD message, MAILSTORE_BIN** record) {
  *record = nullptr;
  return run(session, [&](MailStoreSession& own) {
    MailFolder& folder = own.openFolder();
    // A message that came as mail text has no record to give, so it counts as not there.
    if (folder.kindOf(message) != MAILSTORE_STRUCTURED) throw StoreFailure{MAILSTORE_NO_MESSAGE};
    *record = platform::mail::readStructured([&](std::uint64_t position, std::size_t size) {
      return folder.read(message, position, size);
    });
  });
}

void MailStore_FreeBINMessage(MAILSTORE_BIN* record) { platform::mail::freeStructured(record); }
