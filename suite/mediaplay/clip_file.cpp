/*
 * Tells clips apart by their extension and finds them on the disk. findClip tries the caller's
 * path first and then the same name in the folder that the registry gives, both through findAt,
 * which turns wildcards into the first match. When nothing is found it leaves a mark in the
 * registry.
 */
#include "suite/mediaplay/clip_file.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

// On a disk that can be read, or in the network.
bool isUsable(const CString& path) {
  return path.Left(2) == "\\\\" ||
         (!path.IsEmpty() && DiskExists(static_cast<unsigned char>(path[0])));
}

bool findAt(CString& path) {
  if (!isUsable(path)) return false;
  if (FileExists(path)) return true;
  CFileFind finder;
  if (!finder.FindFile(path)) return false;
  // Only after this call does the finder hold the match that GetFilePath gives.
  finder.FindNextFile();
  path = finder.GetFilePath();
  return FileExists(path);
}

}  // namespace

ClipKind clipKindOf(const CString& path) {
  CString extension;
  GetFileExtention(path, extension);
  constexpr std::pair<const char*, ClipKind> kinds[] = {
      {".AVI", ClipKind::video}, {".SWF", ClipKind::flash}, {".WAV", ClipKind::sound}};
  for (const auto& [known, kind] : kinds)
    if (extension.CompareNoCase(known) == 0) return kind;
  return ClipKind::other;
}

bool findClip(CString& path) {
  if (findAt(path)) return true;
  const CString folder = basekit::readText(HKEY_CURRENT_USER, basekit::versionKey, "MediaDir");
  if (!folder.IsEmpty()) {
    CString name = path;
    PathCutPath(name);
    // Works on a copy, so a failed search here leaves the caller's path alone.
    CString other = folder;
    QvaPathAppend(other, name);
    if (findAt(other)) {
      path = other;
      return true;
    }
  }
  DWORD known = 0;
  basekit::readValue(HKEY_CURRENT_USER, basekit::versionKey, "NoMediaPrompt", known);
  if (known == 0)
    basekit::noteValue(HKEY_CURRENT_USER, basekit::versionKey, "NoMediaPrompt", DWORD(1));
  return false;
}
