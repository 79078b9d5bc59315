#include "suite/import/aol/aol_converter.h"

CString CAolConverter::GetVersion() {
  CString folder;
  char version[32] = "";
  CAol5UserFile::GetPath(folder);
  GetPrivateProfileString("Application Information", "Version", "0", version, sizeof version,
                          folder + "version.inf");
  return version;
}

HRESULT CAolConverter::DescribeAol(ConverterInfo* info, ConverterKind kind,
                                   const char* version) const {
  if (!info || info->cbSize != sizeof *info) return E_INVALIDARG;
  *info = {};
  info->cbSize = sizeof *info;
  return Describe(info, {converterSource, productAol, kind, "America Online"}, version);
}

bool CAolConverter::HasData() {
  Fields fields;
  bool isFound = false;
  while (!isFound && ReadNext(fields)) isFound = IsWorthwhile(fields);
  Reset();
  return isFound;
}

bool CAolConverter::ReadNext(Fields& fields) {
  if (m_files.empty()) {
    CStringArray names;
    CAol5UserFile::GetSelectedScreenNames(names);
    for (int i = 0; i < names.GetSize(); ++i)
      m_files.push_back(std::make_unique<CAol5UserFile>(names[i]));
  }
  for (; m_nFile < m_files.size(); ++m_nFile, m_nEntry = 0) {
    const CAol5UserFile& file = *m_files[m_nFile];
    if (m_nEntry == 0) BeginFile(file);
    while (m_nEntry < file.NumDataEntries()) {
      fields = {};
      if (ReadEntry(file, m_nEntry++, fields)) return true;
    }
  }
  return false;
}

HRESULT CAolConverter::Next(ConverterEntry** entry) {
  Fields fields;
  return ReadNext(fields) ? m_fields.Pack(fields, entry) : S_FALSE;
}

HRESULT CAolConverter::Reset() {
  m_files.clear();
  m_nFile = 0;
  m_nEntry = 0;
  return S_OK;
}
