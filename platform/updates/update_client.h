// The update client: keeps a folder of this computer in step with a channel that a web server
// offers. A channel is a set of files with a list that the provider has signed; nothing is taken
// that the list doesn't name, and no list that the trusted authority doesn't vouch for.
// "mrbupd.dll" and "mrbupdm.dll" offer it to programs; its callbacks run on the calling thread.
#pragma once

#include "platform/kernel/types.h"

// What a session tells. The text goes with the code: a file's name, "done/all" in bytes, a
// percentage, the web server's status.
enum UpdateNotice : WORD {
  updateFetchesFile = 104,
  // The text is the file's name in the channel. This client finds installed files by itself and
  // never sends it.
  updateReplacesFile = 106,
  updateNothingNew = 108,
  updateSize = 109,  // "already here/all" in bytes
  updateDone = 110,
  updateEnded = 111,
  updateRemovesFile = 203,
  updateDropsFile = 403,
  updateSignatureGood = 500,  // the certificate's fields can be read now
  updateSignatureMissing = 501,
  updateSignatureGoodAgain = 502,  // after a repair
  updateSignatureBad = 503,
  updateCertificateBad = 504,
  updateServerRefuses = 1000,  // with the status as text
  updateServerUnknown = 1001,
  updateServerSilent = 1002,
  updateChannelUnknown = 1006,
  updateConnectionLost = 1007,
  updateDiskFull = 1010,
  updateFolderNotWritable = 1011,
  updateAnswerDamaged = 1012,
  updateStopped = 1015,
  updateTransferStarts = 5009,
  updateBytes = 5010,    // "done/all"
  updatePercent = 5011,  // "NN%"
};

// Answers 1 to stop the session's work.
using UpdateNotify = int (*)(WORD code, const char* text, void* userData);
// Both write a text into the buffer and answer 0, or answer -1.
using UpdateValue = int (*)(const char* name, char* buffer, int size, void* userData);
using UpdateAuthenticate = int (*)(const char* scheme, const char* realm, char* buffer, int size,
                                   void* userData);

struct UpdateClientSession {
  const char* channelFolder = nullptr;
  UpdateNotify notify = nullptr;
  UpdateValue getValue = nullptr;
  UpdateAuthenticate authenticate = nullptr;
  const char* applicationName = "Quorvanta OH";
  void* userData = nullptr;
  DWORD flags = 0;  // updateCallerInstalls or 0
  const char* channelUrl = nullptr;
  void* reserved = nullptr;
};
// The caller installs what arrives in the channel's folder. Without it, mrbUndo also puts the
// installed files back itself.
inline constexpr DWORD updateCallerInstalls = 32;
using UpdateClientHandle = void*;

// Whom the client trusts. Without an authority every channel is refused.
struct UpdateTrust {
  const char* authority = nullptr;  // certificates as PEM text
  // Hosts with ports that get the account's name and password, parted by blanks.
  const char* accountHosts = nullptr;
};

// Several sessions share a connection's room while the managed mode is on.
struct ManagedUpdates {
  // Percent of the line's speed. When other programs use more, downloads make room after some
  // seconds (updateLineTooBusy).
  int threshold = 0;
  int kind = 8;
  const char* name = nullptr;
  void* userData = nullptr;
  // From a thread of the client's own, whenever a usable line comes or goes.
  void (*lineChanged)(int isUsable, void* userData) = nullptr;
};

// Results of mrbUpdate.
inline constexpr int updateDownloaded = 0;
inline constexpr int updateWasStopped = 1;
inline constexpr int updateFailed = -1;  // the last notice tells why
inline constexpr int updateLineTooBusy = -5;

inline constexpr int updateVerifies = 1;
// Brings back the files that an installation has taken out of the channel's folder, or that were
// changed there.
inline constexpr int updateRefills = 2;
inline constexpr int updateRepairs = 3;
inline constexpr int updateOwnerFields = 1;
inline constexpr int updateIssuerFields = 2;

extern "C" {
EXPORTED void mrbSetTrust(const UpdateTrust* trust);
EXPORTED UpdateClientHandle mrbInitUpdate(const UpdateClientSession* session);
EXPORTED int mrbIsPrepareNeeded(UpdateClientHandle session);
EXPORTED int mrbPrepareEx(UpdateClientHandle session, int mode, int, int);
EXPORTED int mrbIsUpdateAvailable(UpdateClientHandle session, WORD* reason);
EXPORTED int mrbUpdate(UpdateClientHandle session, const void* data, int length);
EXPORTED int mrbVerifyEx(UpdateClientHandle session, int mode);
// Drops what was downloaded and not installed: the channel is as before.
EXPORTED int mrbClean(UpdateClientHandle session);
// Where a file of the channel is installed. The answer is valid until the session's next call.
EXPORTED const char* mrbGetLocation(UpdateClientHandle session, const char* file);
EXPORTED int mrbSetLocation(UpdateClientHandle session, const char* file, const char* location);
// Of the version that was found to be available, else of the one that is here. The answer is valid
// until the session's next call.
EXPORTED const char* mrbGetPublishedProperty(UpdateClientHandle session, const char* name,
                                             const char* otherwise);
// Names of fields are "CN", "O", "OU", "L" and so on.
EXPORTED int mrbGetCertFieldCount(UpdateClientHandle session, int whose);
EXPORTED int mrbGetCertFieldByIndex(UpdateClientHandle session, int whose, int index, char* name,
                                    int nameSize, char* value, int valueSize);
EXPORTED int mrbCanUndo(UpdateClientHandle session);
EXPORTED int mrbUndo(UpdateClientHandle session);
EXPORTED void mrbTermUpdate(UpdateClientHandle session);
EXPORTED int mrbManagedStart(const ManagedUpdates* mode);
EXPORTED void mrbManagedStop();
}
