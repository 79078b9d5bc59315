#include "suite/basekit/programs/update_objects.h"

#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"

// The update client, and the session that an installation has with it.
class CUpdateObject {
 public:
  CUpdateObject() : m_library("mrbupd.dll") {
    m_complete = m_library.find("mrbInitUpdate", m_init) &&
                 m_library.find("mrbTermUpdate", m_term) &&
                 m_library.find("mrbSetLocation", m_setLocation);
  }
  ~CUpdateObject() { finish(); }
  CUpdateObject(const CUpdateObject&) = delete;
  CUpdateObject& operator=(const CUpdateObject&) = delete;

  bool isComplete() const { return m_complete; }

  void start(const CUpdateContext* context, const CString& channelFolder) {
    finish();
    m_session = context ? context->GetUpdateSession(channelFolder) : nullptr;
    m_own = !m_session;
    if (!m_own) return;
    UpdateClientSession request;
    request.channelFolder = channelFolder;
    m_session = m_init(&request);
  }
  void setLocation(const CString& file, const char* location) {
    if (m_session) m_setLocation(m_session, file, location);
  }
  void finish() {
    if (m_session && m_own) m_term(m_session);
    m_session = nullptr;
  }

 private:
  BoundLibrary m_library;
  bool m_complete;
  decltype(&mrbInitUpdate) m_init;
  decltype(&mrbTermUpdate) m_term;
  decltype(&mrbSetLocation) m_setLocation;
  UpdateClientHandle m_session = nullptr;
  bool m_own = false;
};

CUpdateContext::~CUpdateContext() = default;

CUpdateObject* CreateUpdateObject() {
  auto object = std::make_unique<CUpdateObject>();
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
