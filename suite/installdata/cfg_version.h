// Whether a component's script may install over what is there already.
#pragma once

#include "platform/classlib/classlib.h"

// A version of any number of parts. Each part is compared digit by digit from the left, as digits
// behind a decimal point are: 5.06 is less than 5.6, and 5.10 is less than 5.9.
class EXPORTED CCfgVersion {
 public:
  CCfgVersion(const char* text);

  void Init(const char* text);
  void Init(DWORD number);
  CString Dump() const { return m_strText; }

  int operator>(const CCfgVersion& other) const { return Compare(other) > 0; }
  int operator<(const CCfgVersion& other) const { return Compare(other) < 0; }
  int operator==(const CCfgVersion& other) const { return Compare(other) == 0; }
  int operator!=(const CCfgVersion& other) const { return Compare(other) != 0; }
  int operator<=(const CCfgVersion& other) const { return Compare(other) <= 0; }
  int operator>=(const CCfgVersion& other) const { return Compare(other) >= 0; }

 private:
  int Compare(const CCfgVersion& other) const;

  CString m_strText;
  CStringArray m_parts;  // digits
};

// The section "Version" of a script: the version that it installs, the one that is there, and what
// to ask the user when that isn't older.
class EXPORTED CCfgVersionInfo {
 public:
  CCfgVersionInfo();

  CCfgVersion& GetCapsuleVersion() { return m_capsule; }
  void SetCapsuleVersion(const char* text) { m_capsule.Init(text); }
  CCfgVersion& GetVersionAlreadyInstalled() { return m_installed; }
  // A key with its root, or a value below one; of a key without a version the first key below it
  // is named after it. TRUE when one was found.
  int SetVersionAlreadyInstalled(const char* registryPath);

  void SetPromptType(const char* type);
  void SetPromptTypeSetup(const char* type);
  void SetPromptString(const char* text) { m_strAsk = text; }
  void SetWarningString(const char* text) { m_strWarning = text; }

  // FALSE when there is nothing to ask.
  int GetPrompt(CString& text, int& style) const;
  // `answer` is that of the message box, IDYES without one.
  int ShouldInstall(int answer) const;

 private:
  enum class Prompt { unset = -1, none, ask, warn, noneAndContinue };
  static Prompt PromptOf(const char* type, Prompt otherwise);
  Prompt GetPromptType() const;

  CCfgVersion m_capsule{"1"};
  CCfgVersion m_installed{"0"};
  Prompt m_prompt = Prompt::ask;
  Prompt m_setupPrompt = Prompt::unset;
  int m_customSetup;
  CString m_strAsk;
  CString m_strWarning;
};
