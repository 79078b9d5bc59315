#include "suite/sitedrop/items/path_parts.h"

#include "platform/kernel/files/paths.h"

CString GetLastPathPart(const CString& path, char separator) {
  const int at = path.ReverseFind(separator);
  return at < 0 || at + 1 == path.GetLength() ? path : path.Mid(at + 1);
}

CString GetParentPath(const CString& path) {
  int at = path.ReverseFind('\\');
  if (at < 0) at = path.ReverseFind('/');
  if (at < 0) return path;
  return at == 0 ? CString("/") : path.Left(at);
}

CString StripWebRoot(const CString& path) {
  constexpr char root[] = "/webdocs/";
  return path.Find(root) == 0 ? path.Mid(static_cast<int>(sizeof root) - 2) : path;
}

CString WithSlash(CString path, char separator) {
  path.TrimRight(separator);
  return path + separator;
}

bool IsSafeName(const CString& name) {
  const std::string text(name.view());
  const bool isCut =
      text.find_last_not_of(". ") + 1 != text.size();  // by the disk, "." and ".." too
  return !text.empty() && !isCut && platform::checkName(text) == 0 && !platform::isDeviceName(text);
}
