// An installation that takes several restarts.
#pragma once

#include "platform/classlib/classlib.h"

// Keeps in the registry how many restarts are still to come and when Windows started last, and
// points Windows to the suite's own copy of its installation files. Holds nothing itself.
class EXPORTED CBootManager {
 public:
  BOOL SetNumberOfReboots(DWORD count);
  DWORD GetNumberOfReboots();
  BOOL IsIntermediateReboot();
  BOOL DecrementRebootNumber();

  void WindowsStartTime(CTime& time);
  BOOL SetRebootTime(CTime& time, const char* name);
  void SetRebootTime(const char* name);
  BOOL GetRebootTime(CTime& time);
  // Whether Windows has not restarted since the time was set.
  BOOL IsSameBoot(int toleranceSeconds);
  void Cleanup();
  BOOL IsSilentMode(int expected);
  // Asked after each start: TRUE while a restart is still to come. The program is then registered
  // to run after that one too.
  BOOL IsDialUpNetworkingInstalling(const char* baseFolder, const char* program,
                                    const char* arguments);

  BOOL GetLayoutInfPath(CString& path);
  // Whether Windows can install everything that config.inf lists without being given a source.
  BOOL LocalCabFilesExist(const char* configFolder);
  BOOL SetWindowsSourcePath(const char* source, const char* configFolder);
  void StripQuotes(CString& text);
  // A field counts from 0 and ends at a comma; the last one, without a comma, is empty.
  void GetParamNo(int number, const char* text, CString& field);
};
