/*
 * Tells the update client in mrbupd.dll where an installation has put its files.
 * CreateUpdateObject comes first, InitCD starts a session for a channel folder, AddFile reports
 * one file at a time, and FinishUpdate or the deletion ends the session. The session is the
 * context's, where it has one, or else one started here.
 */
#include "suite/basekit/update_objects.h"

#include "suite/basekit/bound_library.h"
#include "suite/basekit/paths.h"

// The update client, and the session that an installation has with it.
class CUpdateObject {
 public:
  CUpdateObject() : library_("mrbupd.dll") {
    // The first function that isn't found ends the search for the others. CreateUpdateObject
    // therefore gives out complete objects only.
    complete_ = library_.find("mrbInitUpdate", init_) && library_.find("mrbTermUpdate", term_) &&
                library_.find("mrbSetLocation", setLocation_);
  }
  // The library is a member and still loaded here, so term_ can be called.
  ~CUpdateObject() { finish(); }
  CUpdateObject(const CUpdateObject&) = delete;
  CUpdateObject& operator=(const CUpdateObject&) = delete;

  bool isComplete() const { return complete_; }

  void start(const CUpdateContext* context, const CString& channelFolder) {
    finish();
    session_ = context ? context->GetUpdateSession(channelFolder) : nullptr;
    // A session from the context stays the context's: finish forgets it but doesn't terminate it.
    own_ = !session_;
    if (!own_) return;
    UpdateClientSession request;
    request.channelFolder = channelFolder;
    session_ = init_(&request);
  }
  void setLocation(const CString& file, const char* location) {
    if (session_) setLocation_(session_, file, location);
  }
  void finish() {
    if (session_ && own_) term_(session_);
    session_ = nullptr;
  }

 private:
  BoundLibrary library_;
  bool complete_;
  UpdateClientHandle (*init_)(const UpdateClientSession* session);
  void (*term_)(UpdateClientHandle session);
  int (*setLocation_)(UpdateClientHandle session, const char* file, const char* location);
  UpdateClientHandle session_ = nullptr;
  bool own_ = false;
};

CUpdateContext::~CUpdateContext() = default;

CUpdateObject* CreateUpdateObject() {
  auto object = std::make_unique<CUpdateObject>();
  // Without the client the result is null, which the functions below accept and ignore.
  return object->isComplete() ? object.release() : nullptr;
}

void InitCD(CUpdateContext* context, CUpdateObject* object, const char* folder,
            const char* uniqueName, const char*) {
  if (!object || !uniqueName || !*uniqueName) return;
  CString channelFolder = folder;
  QvaPathAppend(channelFolder, uniqueName);
  object->start(context, channelFolder);
}

void AddFile(const char* target, const char* source, CUpdateContext*, CUpdateObject* object,
             const char* subFolder) {
  if (!object) return;
  // The client knows a file by its name below the channel folder: D:\cd\a.dll with the sub folder
  // "sys" is reported as "sys\a.dll", with the target as its location.
  CString file = source;
  PathCutPath(file);
  if (subFolder && *subFolder) file = CString(subFolder) + "\\" + file;
  object->setLocation(file, target);
}

void FinishUpdate(CUpdateObject* object) {
  if (object) object->finish();
}

void DeleteUpdateObject(CUpdateObject* object) { delete object; }

BOOL IsUndo(CUpdateContext* context) {
  return context && context->GetUpdateMode() == updateModeUndo;
}
