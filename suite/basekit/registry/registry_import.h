// Import of registry scripts, text files in the REGEDIT4 form.
#pragma once

#include "suite/basekit/registry/registry.h"

// Writes a script into this computer's registry. Tokens in names and texts are replaced from the
// caller's map; with an install log, every key created and value written is noted there. Lines
// that make no sense are skipped.
class EXPORTED CRegistryImport : public CRegistry {
 public:
  CRegistryImport() = default;
  ~CRegistryImport() override = default;

  // 0; 1006 when something stands before the script's header; else why nothing was imported, or not
  // all of it.
  [[nodiscard]] LONG Import(const char* scriptPath, const char* logPath = nullptr,
                            CMapStringToString* tokens = nullptr);

 private:
  enum ValueFlags : DWORD {
    valueContinues = 1,
    valueIsHex = 2,
    valueIsDword = 4,
    valueIsString = 8,
    valueIsDeleted = 16,
  };

  bool ReadLine(CString& line);
  LONG ImportLines();
  void ImportRegedit4File();
  bool ProcessKeyLine(const CString& line);
  void DeleteAllValues(const CString& key);
  void ProcessValueLine(const CString& line);
  bool BreakApartValueLine(const CString& line, CString& name, CString& value);
  bool MakeBuffer(const CString& value);
  bool MakeStringBuffer(const CString& value);
  bool MakeDwordBuffer(const CString& value);
  bool MakeHexBuffer(const CString& value);
  void WriteBuffer();
  void WriteValue(const CString& name, const CByteArray& data);
  void NoteFailure();
  void ReplaceOwnTokens(CString& text) const;

  CString m_strLogPath;
  CStdioFile m_file;
  KeyValueTypes m_valueType = typeNone;
  DWORD m_dwFlags = 0;
  CByteArray m_buffer;
  CString m_strValueName;
  CMapStringToString* m_pTokens = nullptr;
  LONG m_lFailure = 0;
};
