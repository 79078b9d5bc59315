// What the tests of this folder share: whole files as bytes, and the install log's lines.
#pragma once

#include <string>

#include "platform/classlib/classlib.h"

inline void writeFile(LPCSTR path, const std::string& bytes) {
  CFile file(path, CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

inline std::string readFile(LPCSTR path) {
  CFile file(path, CFile::modeRead | CFile::shareDenyNone);
  std::string bytes(file.GetLength(), '\0');
  file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
  return bytes;
}

// Bytes of a text such as "01 00 FE".
inline std::string bytesOf(const std::string& hex) {
  std::string bytes;
  for (std::size_t i = 0; i + 1 < hex.size(); i += 3) {
    bytes += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
  }
  return bytes;
}

inline std::string textOf(const CString& text) { return std::string(text.view()); }

inline std::vector<std::string> textsOf(const CStringArray& texts) {
  std::vector<std::string> result;
  for (int i = 0; i < texts.GetSize(); ++i) result.push_back(textOf(texts.GetAt(i)));
  return result;
}
