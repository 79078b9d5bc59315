#include "suite/update/patchcore/update/channel_folder.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/paths.h"

static constexpr LPCSTR keptFiles[] = {"properties.txt", "channel.cert", "channel.sig"};

static bool isKept(const CString& name) {
  return std::ranges::any_of(keptFiles, [&](LPCSTR kept) { return name.CompareNoCase(kept) == 0; });
}

// Folders come after what they hold. The visitor answers false to stop.
template <class Visitor>
static bool visit(CString folder, const Visitor& visitor, bool isTop = true) {
  CFileFind find;
  BOOL more = find.FindFile(QvaPathAppend(folder, "*.*"));
  while (more) {
    more = find.FindNextFile();
    if (find.IsDots() || (isTop && isKept(find.GetFileName()))) continue;
    const bool isFolder = find.IsDirectory() != FALSE;
    if (isFolder && !visit(find.GetFilePath(), visitor, false)) return false;
    if (!visitor(find.GetFilePath(), isFolder)) return false;
  }
  return true;
}

bool ChannelFolder::HasDownload() const {
  return !visit(m_strPath, [](const CString&, bool isFolder) { return isFolder; });
}

void ChannelFolder::Clean() const {
  visit(m_strPath, [](const CString& path, bool isFolder) {
    SetFileAttributes(path, FILE_ATTRIBUTE_NORMAL);
    if (isFolder)
      RemoveDirectory(path);
    else
      DeleteFile(path);
    return true;
  });
}
