// Command lines that other instances of the shell hand to the one that runs. Each has a value of
// its own in the registry, as several may come at once.
#pragma once

#include "platform/classlib/classlib.h"

class CHandedLine {
 public:
  explicit CHandedLine(const CString& commandLine);
  ~CHandedLine();  // a later shell isn't to find it
  CHandedLine(const CHandedLine&) = delete;
  CHandedLine& operator=(const CHandedLine&) = delete;

  DWORD GetNumber() const { return m_nNumber; }
  bool IsTaken() const;

 private:
  const DWORD m_nNumber;
};

std::vector<DWORD> getHandedLines();                      // the numbers of those that wait
bool takeHandedLine(DWORD number, CString& commandLine);  // False: it was taken before
