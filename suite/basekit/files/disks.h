// Drives, each named by its letter.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED BOOL DiskIsFixed(unsigned char drive);
EXPORTED BOOL DiskIsNetwork(unsigned char drive);
EXPORTED BOOL DiskIsCDROM(unsigned char drive);
EXPORTED BOOL DiskIsRemovable(unsigned char drive);
// Whether there is a readable disk in it.
EXPORTED BOOL DiskExists(unsigned char drive);

// In kilobytes, either may be null. Always 0; when the drive can't be asked both stay as they are.
EXPORTED LONG GetDiskSpace(unsigned char drive, LONGLONG* total, LONGLONG* free);
// As texts: "2.79 GB".
EXPORTED LONG GetDiskSpace(unsigned char drive, CString& total, CString& free);
EXPORTED void FormatDiskSpaceString(CString& text, LONGLONG bytes);

enum DriveKinds : UINT {
  driveKindAll = 0,
  driveKindFixed = 1,
  driveKindRemovable = 2,
  driveKindNetwork = 4,
  driveKindCdRom = 8,
  driveKindRamDisk = 16,
};
// Appends the letters of the drives of these kinds, and makes the whole text upper case.
EXPORTED void GetListOfDrives(CString& letters, UINT kinds);

// The folder on the product's CD that holds "Access\IAPPS.CFG". FALSE: there is no such CD.
EXPORTED BOOL GetQ5CDPath(CString& root);
