#include "suite/pathkit/path_parser.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/text_buffer.h"

using pathkit::fill;
using pathkit::viewOf;

namespace {

// Where the extension's dot is; the path's length without one.
std::size_t dotOf(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  const bool isExtension =
      dot != std::string_view::npos && path.find('\\', dot) == std::string_view::npos;
  return isExtension ? dot : path.size();
}

std::string_view extensionOf(std::string_view path) {
  return path.substr(std::min(dotOf(path) + 1, path.size()));
}

std::string_view directoryOf(std::string_view path) {
  const std::size_t separator = path.rfind('\\');
  return separator == std::string_view::npos ? std::string_view() : path.substr(0, separator);
}

}  // namespace

char* CPathParser::MakePath(char* out, const char* folder, const char* name) {
  CString path;
  MakePath(path, folder, name);
  return fill(out, path.view());
}

void CPathParser::MakePath(CString& out, const char* folder, const char* name) {
  std::string path(viewOf(folder));
  if (!path.ends_with('\\')) path += '\\';
  path += viewOf(name);
  out = CString(std::move(path));
}

void CPathParser::MakeModulePath(CString& out, const char* name) {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  MakePath(out, StripFile(program), name);
}

char* CPathParser::GetDirectory(const char* path, char* out) {
  return fill(out, directoryOf(viewOf(path)));
}

char* CPathParser::GetFile(const char* path, char* out) {
  const std::string_view text = viewOf(path);
  return fill(out, text.substr(text.rfind('\\') + 1));
}

char* CPathParser::GetExt(const char* path, char* out) {
  return fill(out, extensionOf(viewOf(path)));
}

void CPathParser::GetExt(const char* path, CString& out) {
  out = CString(std::string(extensionOf(viewOf(path))));
}

char* CPathParser::StripExt(char* path) {
  if (path) path[dotOf(path)] = '\0';
  return path;
}

char* CPathParser::StripFile(char* path) {
  if (path) path[directoryOf(path).size()] = '\0';
  return path;
}
