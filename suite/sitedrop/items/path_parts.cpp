#include "suite/sitedrop/items/path_parts.h"

#include "platform/kernel/files/paths.h"
#include "suite/basekit/basekit.h"

namespace {

// No line of the protocol can carry a line break.
std::string nameForSite(const std::string& name) {
  const std::string known = platform::nameForHost(name);
  return known.find_first_of("\r\n") == known.npos ? known : name;
}

CString translate(const CString& path, char from, char to,
                  std::string (*nameFor)(const std::string&)) {
  CStringArray parts;
  StringToStringArray(path, parts, from);
  CString result;
  for (int i = 0; i < parts.GetSize(); ++i)
    result += (i == 0 ? CString() : CString(to)) + nameFor(parts[i].GetString()).c_str();
  return result;
}

}  // namespace

CString GetLastPathPart(const CString& path, char separator) {
  const int at = path.ReverseFind(separator);
  return at < 0 || at + 1 == path.GetLength() ? path : path.Mid(at + 1);
}

CString GetParentPath(const CString& path) {
  int at = path.Find('/') == 0 ? -1 : path.ReverseFind('\\');
  if (at < 0) at = path.ReverseFind('/');
  if (at < 0) return path;
  return at == 0 ? CString("/") : path.Left(at);
}

CString StripWebRoot(const CString& path) {
  constexpr char root[] = "/webdocs/";
  return path.Find(root) == 0 ? path.Mid(static_cast<int>(sizeof root) - 2) : path;
}

CString withSlash(CString path, char separator) {
  path.TrimRight(separator);
  return path + separator;
}

CString pathForSite(const CString& localPath) {
  return translate(localPath, '\\', '/', nameForSite);
}

CString pathForDisk(const CString& sitePath) {
  return translate(sitePath, '/', '\\', platform::nameForWindows);
}

bool isSafeName(const CString& name) {
  return !name.IsEmpty() && name != "." && name != ".." &&
         platform::checkName(platform::nameForWindows(name.GetString())) == 0;
}

CString longPath(const CString& path) { return "\\\\?\\" + path; }

CString linesFor(const std::vector<CString>& names) {
  constexpr std::size_t most = 12;
  constexpr int longest = 260;
  CString lines;
  for (std::size_t i = 0; i < std::min(most, names.size()); ++i)
    lines += "\n" + cutToSize(names[i], longest);
  return names.size() > most ? lines + "\n..." : lines;
}
