#include "suite/basekit/registry/registry_import.h"

#include "platform/kernel/errors.h"
#include "suite/basekit/files/install_log.h"
#include "suite/basekit/files/tokens.h"
#include "suite/basekit/registry/registry_events.h"
#include "suite/basekit/registry/registry_handle.h"

namespace {

// -1: no hex digit.
int hexDigit(char digit) {
  if (digit >= '0' && digit <= '9') return digit - '0';
  if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
  if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
  return -1;
}

// At most 8 digits; none are 0.
bool parseHexNumber(const CString& digits, DWORD& number) {
  if (digits.GetLength() > 8) return false;
  DWORD value = 0;
  for (const char character : digits.view()) {
    const int digit = hexDigit(character);
    if (digit < 0) return false;
    value = value << 4 | static_cast<DWORD>(digit);
  }
  number = value;
  return true;
}

int findOutsideOfQuotes(const CString& text, char wanted) {
  bool quoted = false;
  for (int i = 0; i < text.GetLength(); ++i) {
    if (text[i] == '"') {
      quoted = !quoted;
    } else if (quoted && text[i] == '\\') {
      ++i;
    } else if (!quoted && text[i] == wanted) {
      return i;
    }
  }
  return -1;
}

// A double quote, "=" and a backslash stand in the script behind a backslash, and only they do.
bool unescape(const CString& escaped, CString& text) {
  std::string plain;
  for (int i = 0; i < escaped.GetLength(); ++i) {
    char character = escaped[i];
    if (character == '"' || character == '=') return false;
    if (character == '\\') {
      character = escaped[++i];
      if (character != '"' && character != '=' && character != '\\') return false;
    }
    plain += character;
  }
  text = CString(std::move(plain));
  return true;
}

bool betweenQuotes(const CString& text, CString& inner) {
  const int first = text.Find('"');
  const int last = text.ReverseFind('"');
  if (first == last) return false;
  inner = text.Mid(first + 1, last - first - 1);
  return true;
}

bool beginsWith(const CString& text, LPCSTR word) {
  return text.Left(static_cast<int>(std::strlen(word))).CompareNoCase(word) == 0;
}

void setBytes(CByteArray& buffer, const void* data, int size) {
  buffer.SetSize(size);
  std::memcpy(buffer.GetData(), data, static_cast<std::size_t>(size));
}

}  // namespace

LONG CRegistryImport::Import(const char* scriptPath, const char* logPath,
                             CMapStringToString* tokens) {
  if (!scriptPath) return E_FAIL;
  m_strLogPath = logPath;
  m_lFailure = ERROR_SUCCESS;
  m_pTokens = tokens;
  CFileException error;
  if (!m_file.Open(scriptPath, CFile::modeRead | CFile::shareDenyWrite | CFile::typeText, &error)) {
    return error.m_cause;
  }
  const auto finish = [this] {
    m_file.Close();
    Disconnect();
    m_dwFlags = 0;
    m_buffer.RemoveAll();
    m_strValueName.Empty();
  };
  try {
    const LONG result = ImportLines();
    finish();
    return result;
  } catch (...) {
    finish();
    throw;
  }
}

// Gives the next line that isn't empty, without blanks around it.
bool CRegistryImport::ReadLine(CString& line) {
  while (m_file.ReadString(line)) {
    if (!line.Trim().IsEmpty()) return true;
  }
  return false;
}

LONG CRegistryImport::ImportLines() {
  // Nothing is imported unless both roots can be had.
  RegistryHandle machine, users;
  if (const LONG error = _RegOpenKeyEx("HKEY_LOCAL_MACHINE", KEY_WRITE, machine.receive())) {
    return error;
  }
  if (const LONG error = _RegOpenKeyEx("HKEY_USERS", KEY_WRITE, users.receive())) return error;
  LONG result = ERROR_SUCCESS;
  for (CString line; ReadLine(line);) {
    if (line.CompareNoCase("REGEDIT4") == 0) {
      ImportRegedit4File();
      break;
    }
    result = ERROR_FILE_INVALID;
  }
  return m_lFailure ? m_lFailure : result;
}

void CRegistryImport::ImportRegedit4File() {
  for (CString line; ReadLine(line);) {
    if (!ProcessKeyLine(line)) ProcessValueLine(line);
  }
}

// --- Keys ---

bool CRegistryImport::ProcessKeyLine(const CString& line) {
  const char mark = line[0];
  const int start = line.Find('[');
  const int end = line.ReverseFind(']');
  const bool marked = mark == '~' || mark == '-';
  if (start < 0 || end <= start + 1 || (start > 0 && !marked)) return false;

  m_dwFlags &= ~DWORD{valueContinues};
  CString path = line.Mid(start + 1, end - start - 1);
  ReplaceOwnTokens(path);
  HKEY root;
  CString key = path;  // stays so without a backslash
  SeparateRootAndKey(path, &root, key);
  Disconnect();
  if (!root) return true;
  if (!Connect(root)) {
    NoteFailure();
    return true;
  }

  if (mark == '~') {
    DeleteKey(key);
  } else if (mark == '-') {
    DeleteAllValues(key);
  } else {
    if (!m_strLogPath.IsEmpty()) basekit::logNewKeys(*this, path, key, m_strLogPath);
    // The former values are read for the log.
    if (!CreateKey(key, nullptr, optionNonVolatile,
                   CreatePermissions(permissionSetValue | permissionQueryValue)))
      NoteFailure();
  }
  return true;
}

void CRegistryImport::DeleteAllValues(const CString& key) {
  if (!OpenKey(key)) return;
  for (DWORD index = GetNumberOfValues(); index-- > 0;) {
    CString name;
    KeyValueTypes type;
    DWORD size = 0;
    if (EnumerateValues(index, name, type, nullptr, size)) DeleteValue(name);
  }
}

// --- Values ---

void CRegistryImport::ProcessValueLine(const CString& line) {
  if (!m_hkOpenKey) return;
  CString name, value;
  if (!BreakApartValueLine(line, name, value)) {
    m_dwFlags = 0;
    return;
  }
  if (!name.IsEmpty()) m_strValueName = name;
  const bool continues = m_dwFlags & valueContinues;
  if ((name.IsEmpty() && !continues) || value.IsEmpty()) return;
  if (MakeBuffer(value)) {
    WriteBuffer();
  } else {
    m_dwFlags = 0;
  }
}

bool CRegistryImport::BreakApartValueLine(const CString& line, CString& name, CString& value) {
  if (m_dwFlags & valueContinues) {
    value = line;
    return true;
  }
  const int equals = findOutsideOfQuotes(line, '=');
  if (equals < 0) return false;
  value = line.Mid(equals + 1).TrimLeft();
  CString written = line.Left(equals).TrimRight();
  if (written.Find('"') >= 0 && !betweenQuotes(written, written)) return false;
  return unescape(written, name);
}

bool CRegistryImport::MakeBuffer(const CString& value) {
  if (m_dwFlags & valueContinues) return MakeHexBuffer(value);
  m_dwFlags = 0;
  if (value == "~") {
    m_dwFlags = valueIsDeleted;
    return true;
  }
  if (value[0] == '"') return MakeStringBuffer(value);
  if (beginsWith(value, "HEX")) return MakeHexBuffer(value);
  if (beginsWith(value, "DWORD:")) return MakeDwordBuffer(value);
  return false;
}

bool CRegistryImport::MakeStringBuffer(const CString& value) {
  CString text;
  if (!betweenQuotes(value, text) || !unescape(text, text)) return false;
  ReplaceOwnTokens(text);
  setBytes(m_buffer, text.GetString(), text.GetLength() + 1);
  m_valueType = typeString;
  m_dwFlags |= valueIsString;
  return true;
}

bool CRegistryImport::MakeDwordBuffer(const CString& value) {
  DWORD number = 0;
  if (!parseHexNumber(value.Mid(value.ReverseFind(':') + 1), number)) return false;
  setBytes(m_buffer, &number, sizeof number);
  m_valueType = typeDoubleWord;
  m_dwFlags |= valueIsDword;
  return true;
}

// The first line says "hex:" or "hex(type):"; those behind a backslash at a line's end go on.
bool CRegistryImport::MakeHexBuffer(const CString& value) {
  CString data = value;
  if (!(m_dwFlags & valueContinues)) {
    m_buffer.RemoveAll();
    const int colon = value.Find(':');
    if (colon < 0) return false;
    const int open = value.Left(colon).Find('(');
    const int close = value.Left(colon).Find(')');
    DWORD type = typeBinary;
    if (open >= 0 && close > open + 1 &&
        !parseHexNumber(value.Mid(open + 1, close - open - 1), type)) {
      return false;
    }
    m_valueType = static_cast<KeyValueTypes>(type);
    data = value.Mid(colon + 1);
  }
  const int continuation = data.Find('\\');
  m_dwFlags = valueIsHex;
  if (continuation >= 0) {
    m_dwFlags |= valueContinues;
    data = data.Left(continuation);
  }

  int high = -1;
  for (const char character : data.view()) {
    if (character == ' ' || character == ',') continue;
    const int digit = hexDigit(character);
    if (digit < 0) {
      m_buffer.RemoveAll();
      return false;
    }
    if (high < 0) {
      high = digit;
    } else {
      m_buffer.Add(static_cast<BYTE>(high << 4 | digit));
      high = -1;
    }
  }
  return true;
}

void CRegistryImport::WriteBuffer() {
  if (m_dwFlags & valueContinues) return;
  const CByteArray data = std::exchange(m_buffer, CByteArray());
  CString name = m_strValueName == "@" ? CString() : m_strValueName;
  ReplaceOwnTokens(name);
  if (m_dwFlags & valueIsDeleted) {
    DeleteValue(name);
  } else {
    WriteValue(name, data);
  }
  m_dwFlags = 0;
}

void CRegistryImport::WriteValue(const CString& name, const CByteArray& data) {
  static constexpr BYTE nothing = 0;
  if (!m_strLogPath.IsEmpty()) basekit::logValueChange(*this, name, m_strLogPath);
  if (!SetValue(name, m_valueType, data.IsEmpty() ? &nothing : data.GetData(),
                static_cast<DWORD>(data.GetSize())))
    NoteFailure();
}

// Only what is no fault of the script's.
void CRegistryImport::NoteFailure() {
  const LONG error = GetErrorCode();
  if (error == ERROR_DISK_FULL || error == ERROR_BADDB) m_lFailure = error;
}

void CRegistryImport::ReplaceOwnTokens(CString& text) const {
  if (m_pTokens) ReplaceTokens(m_pTokens, text);
}
