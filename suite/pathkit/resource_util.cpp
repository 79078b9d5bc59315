#include "suite/pathkit/resource_util.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"

BOOL CResourceUtil::Extract(const char* name, const char* type, const char* file,
                            HINSTANCE module) {
  const HRSRC resource = FindResource(module, name, type);
  const void* const bytes = resource ? LockResource(LoadResource(module, resource)) : nullptr;
  if (!bytes) return FALSE;
  const auto size = static_cast<int>(SizeofResource(module, resource));
  try {
    RewriteFile(file, CString(static_cast<const char*>(bytes), size));
    return TRUE;
  } catch (CFileException* exception) {
    exception->Delete();
    return FALSE;
  }
}
