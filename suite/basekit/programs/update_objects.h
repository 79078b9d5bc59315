// Tells the update client where an installation puts the files of a channel, so that an update
// finds them. An installation doesn't depend on it: failures are silent.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/updates/update_client.h"

// The update that an installation belongs to; the update engine's own class derives from it.
class EXPORTED CUpdateContext {
 public:
  virtual ~CUpdateContext();
  virtual int GetUpdateMode() const = 0;
  // Null when no session is open on this channel folder.
  virtual UpdateClientHandle GetUpdateSession(const char* channelFolder) const = 0;
};
inline constexpr int updateModeUndo = 5003;

class CUpdateObject;

// Null when there is no update client.
EXPORTED CUpdateObject* CreateUpdateObject();
// Opens a session on the channel's folder, or shares the one that the update has open.
EXPORTED void InitCD(CUpdateContext* context, CUpdateObject* object, const char* folder,
                     const char* uniqueName, const char* subFolder);
EXPORTED void AddFile(const char* target, const char* source, CUpdateContext* context,
                      CUpdateObject* object, const char* subFolder);
EXPORTED void FinishUpdate(CUpdateObject* object);
EXPORTED void DeleteUpdateObject(CUpdateObject* object);
EXPORTED BOOL IsUndo(CUpdateContext* context);
