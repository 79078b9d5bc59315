// Access to the registry: the wrapper that the whole suite reads and writes its settings with,
// and functions for keys that are named by one text path.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/registry/registry.h"
#include "platform/registry/transaction.h"

// Wherever one thing is stored in several values, they are written and read within one of these.
using CRegistryTransaction = platform::RegistryTransaction;

// Connects to one root key and holds at most one open key below it; reads and writes the typed
// values of that key. Results are TRUE on success; GetErrorCode tells why a call failed. The
// typed operations go through the virtual ones, so that a derived class can change them.
class EXPORTED CRegistry : public CObject {
  DECLARE_DYNAMIC(CRegistry)

 public:
  enum CreatePermissions : DWORD {
    permissionQueryValue = 0x1,
    permissionSetValue = 0x2,
    permissionEnumerateKeys = 0x8,
    permissionRead = 0x20019,
    permissionWrite = 0x20006,
    permissionReadWrite = 0x2001F,
    permissionAllAccess = 0xF003F,
  };
  enum CreateOptions : DWORD { optionNonVolatile = 0, optionVolatile = 1 };
  enum CreationDisposition : DWORD { createdNewKey = 1, openedExistingKey = 2 };
  enum KeyValueTypes : DWORD {
    typeNone = 0,
    typeString = 1,
    typeExpandableString = 2,
    typeBinary = 3,
    typeDoubleWord = 4,
    typeMultipleString = 7,
  };
  enum NotifyChangeFilter : DWORD {
    notifyKeyChange = 1,
    notifyAttributeChange = 2,
    notifyValueChange = 4,
    notifySecurityChange = 8,
  };

  static const HKEY keyLocalMachine;
  static const HKEY keyClassesRoot;
  static const HKEY keyUsers;
  static const HKEY keyCurrentUser;
  static const HKEY keyCurrentConfig;
  static const HKEY keyDynamicData;

  CRegistry();
  ~CRegistry() override;
  CRegistry(const CRegistry&) = delete;
  CRegistry& operator=(const CRegistry&) = delete;

  // TRUE on Windows 95, 98 and ME alike.
  static BOOL IsWin95();

  virtual BOOL Disconnect();
  // The root becomes the open key; other computers have no HKEY_CLASSES_ROOT or
  // HKEY_CURRENT_USER to connect to.
  virtual BOOL Connect(HKEY root, LPCSTR computer = nullptr);
  // Creates or opens a key below the root and makes it the open key.
  virtual BOOL CreateKey(LPCSTR subKey, LPCSTR className = nullptr,
                         CreateOptions options = optionNonVolatile,
                         CreatePermissions access = permissionReadWrite,
                         SECURITY_ATTRIBUTES* security = nullptr,
                         CreationDisposition* disposition = nullptr);
  // Deletes a key with all that is below it. A plain name is taken from the open key, a path
  // from the root; its parent is the open key afterwards.
  virtual BOOL DeleteKey(LPCSTR subKey);
  virtual BOOL DeleteValue(LPCSTR name);
  virtual BOOL EnumerateKeys(DWORD index, CString& name, CString& className);
  virtual BOOL EnumerateValues(DWORD index, CString& name, KeyValueTypes& type, BYTE* data,
                               DWORD& size);
  virtual BOOL FlushRegistry();
  virtual BOOL GetBinaryValue(LPCSTR name, CByteArray& value);
  virtual CString GetClassName() const;
  virtual CString GetComputerName() const;
  virtual BOOL GetDoubleWordValue(LPCSTR name, DWORD& value);
  virtual LONG GetErrorCode() const;
  virtual CString GetKeyName() const;
  // As the last QueryInfo found them.
  virtual DWORD GetNumberOfSubkeys() const;
  virtual DWORD GetNumberOfValues() const;
  virtual CString GetRegistryName() const;
  virtual BOOL GetSecurity(SECURITY_INFORMATION information, void* descriptor, DWORD& size);
  virtual BOOL GetStringValue(LPCSTR name, CString& value);
  virtual BOOL GetStringArrayValue(LPCSTR name, CStringArray& value);
  virtual BOOL GetTimeValue(LPCSTR name, CTime& value);
  // Numbers and times stay as they are when the value can't be read, strings are emptied.
  virtual BOOL GetValue(LPCSTR name, CTime& value);
  virtual BOOL GetValue(LPCSTR name, CStringArray& value);
  virtual BOOL GetValue(LPCSTR name, CString& value);
  virtual BOOL GetValue(LPCSTR name, int& value);
  virtual BOOL GetValue(LPCSTR name, DWORD& value);
  virtual BOOL GetValue(LPCSTR name, CByteArray& value);
  virtual BOOL LoadFromFile(LPCSTR subKey, LPCSTR file);
  virtual BOOL NotifyChange(HANDLE event, NotifyChangeFilter filter, BOOL watchSubtree,
                            BOOL asynchronous);
  virtual BOOL OpenKey(LPCSTR subKey, CreatePermissions access = permissionReadWrite);
  virtual BOOL QueryInfo();
  virtual BOOL QueryValue(LPCSTR name, KeyValueTypes& type, BYTE* data, DWORD& size);
  [[nodiscard]] virtual BOOL ReplaceFile(LPCSTR subKey, LPCSTR newFile, LPCSTR oldFile);
  [[nodiscard]] virtual BOOL RestoreFromFile(LPCSTR file, DWORD flags);
  [[nodiscard]] virtual BOOL SaveToFile(LPCSTR file, SECURITY_ATTRIBUTES* security);
  virtual BOOL SetBinaryValue(LPCSTR name, const CByteArray& value);
  virtual BOOL SetDoubleWordValue(LPCSTR name, DWORD value);
  virtual BOOL SetSecurity(const SECURITY_INFORMATION& information, void* descriptor);
  virtual BOOL SetStringValue(LPCSTR name, const CString& value, BOOL expand = FALSE);
  virtual BOOL SetStringArrayValue(LPCSTR name, const CStringArray& value);
  virtual BOOL SetTimeValue(LPCSTR name, const CTime& value);
  // An empty name is the key's default value.
  virtual BOOL SetValue(LPCSTR name, KeyValueTypes type, const BYTE* data, DWORD size);
  virtual BOOL SetValue(LPCSTR name, const CTime& value);
  virtual BOOL SetValue(LPCSTR name, const CStringArray& value);
  virtual BOOL SetValue(LPCSTR name, const CString& value, BOOL expand = FALSE);
  virtual BOOL SetValue(LPCSTR name, int value);
  virtual BOOL SetValue(LPCSTR name, DWORD value);
  virtual BOOL SetValue(LPCSTR name, const CByteArray& value);
  virtual BOOL UnLoadKey(LPCSTR subKey);

  // Text literals are strings, not numbers or times.
  BOOL SetValue(LPCSTR name, LPCSTR value, BOOL expand = FALSE) {
    return SetValue(name, CString(value), expand);
  }

  // Opens a key for reading and writing; makes it when it can't be opened.
  BOOL CheckAndOpenKeyForWrite(LPCSTR subKey) { return OpenKey(subKey) || CreateKey(subKey); }

  // Copies the open key's values and keys to another key below the root. `move` empties the
  // source, once everything has arrived.
  [[nodiscard]] BOOL CopyRegistryKey(LPCSTR newName, BOOL move);
  // The key has its new name and is open afterwards.
  [[nodiscard]] BOOL RenameRegistryKey(LPCSTR newName);

 protected:
  HKEY m_hkOpenKey;
  HKEY m_hkRootKey;
  LONG m_lLastError = 0;
  CString m_strClassName;
  CString m_strComputerName;
  CString m_strKeyName;
  CString m_strRegistryName;
  DWORD m_dwSubkeys = 0;
  DWORD m_dwValues = 0;
  DWORD m_dwLongestSubkeyName = 0;
  DWORD m_dwLongestClassName = 0;
  DWORD m_dwLongestValueName = 0;
  DWORD m_dwLongestValueData = 0;
  DWORD m_dwSecurityDescriptorSize = 0;
  FILETIME m_ftLastWrite{};
  BOOL m_bWindows95;

 private:
  bool Finish(LONG result);
  bool Refuse(DWORD error) { return Finish(static_cast<LONG>(error)); }
  void Reset();
  void CloseOpenKey();
  bool ReadValue(LPCSTR name, KeyValueTypes expected, std::vector<BYTE>& data);
  bool IsWithinOpenKey(const CString& path) const;
};

// The predefined key of a name such as "HKEY_LOCAL_MACHINE", in any letter case; none for others.
EXPORTED HKEY GetEntryKey(LPCSTR rootName);
// Splits "HKEY_LOCAL_MACHINE\Software\…". Without a backslash `subKey` stays as it is.
EXPORTED void SeparateRootAndKey(LPCSTR path, HKEY* root, CString& subKey);

// Open or create the key that a whole path names; the results are system error codes.
EXPORTED LONG _RegOpenKeyEx(LPCSTR path, DWORD access, HKEY* result, LPCSTR computer = nullptr);
EXPORTED LONG _RegCreateKeyEx(LPCSTR path, LPSTR className, DWORD options, DWORD access,
                              SECURITY_ATTRIBUTES* security, HKEY* result, DWORD* disposition,
                              LPCSTR computer = nullptr);
