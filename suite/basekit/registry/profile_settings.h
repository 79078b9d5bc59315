// Settings by section and entry, as in an INI file but kept in the registry below
// HKEY_LOCAL_MACHINE\SOFTWARE\Quorvanta Network\5.0. A section is a key, an entry its value; an
// empty section is the profile's or application's own key. No key stays open between calls.
#pragma once

#include "platform/classlib/classlib.h"

// The settings of one dial-up profile.
class EXPORTED CProfileReg {
 public:
  // Without a name: the default profile.
  CProfileReg(const char* profile = nullptr);
  CProfileReg(const CProfileReg&) = default;
  CProfileReg& operator=(const CProfileReg&) = default;

  // The stored default or, when there is none, the first profile, which then becomes it.
  static CString GetDefaultProfileName();

  virtual DWORD GetProfileIntA(const char* section, const char* entry, DWORD defaultValue);
  virtual BOOL WriteProfileInt(const char* section, const char* entry, DWORD value);
  // The default stands for a missing section only; a missing entry is an empty text.
  virtual CString GetProfileStringA(const char* section, const char* entry,
                                    const char* defaultValue);
  virtual BOOL WriteProfileStringA(const char* section, const char* entry, const char* value);
  virtual void GetProfileBinary(const char* section, const char* entry, CByteArray& data);
  virtual BOOL WriteProfileBinary(const char* section, const char* entry, const CByteArray& data);
  virtual ~CProfileReg() = default;

  DWORD GetProfileInt(const char* section, const char* entry, DWORD defaultValue) {
    return GetProfileIntA(section, entry, defaultValue);
  }
  CString GetProfileString(const char* section, const char* entry, const char* defaultValue) {
    return GetProfileStringA(section, entry, defaultValue);
  }
  BOOL WriteProfileString(const char* section, const char* entry, const char* value) {
    return WriteProfileStringA(section, entry, value);
  }

 private:
  CString KeyPath(const char* section) const;

  CString m_strProfile;
};

// The settings of one application of the suite. Components derive from it to keep theirs
// elsewhere.
class EXPORTED CAppReg {
 public:
  // Without a name the sections lie directly below the suite's own key.
  CAppReg(const char* application);
  CAppReg(const CAppReg&) = default;
  CAppReg& operator=(const CAppReg&) = default;

  virtual DWORD GetProfileIntA(const char* section, const char* entry, DWORD defaultValue);
  virtual BOOL WriteProfileInt(const char* section, const char* entry, DWORD value);
  virtual CString GetProfileStringA(const char* section, const char* entry,
                                    const char* defaultValue);
  virtual BOOL WriteProfileStringA(const char* section, const char* entry, const char* value);
  virtual ~CAppReg() = default;

  DWORD GetProfileInt(const char* section, const char* entry, DWORD defaultValue) {
    return GetProfileIntA(section, entry, defaultValue);
  }
  CString GetProfileString(const char* section, const char* entry, const char* defaultValue) {
    return GetProfileStringA(section, entry, defaultValue);
  }
  BOOL WriteProfileString(const char* section, const char* entry, const char* value) {
    return WriteProfileStringA(section, entry, value);
  }

 private:
  CString KeyPath(const char* section) const;

  CString m_strApplication;
};
