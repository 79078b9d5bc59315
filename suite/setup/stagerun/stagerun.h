// The install engine: carries out the install scripts of the suite's components, stage by stage,
// and takes away again what they installed. A run that a restart or a crash broke off goes on where
// it stopped when the same script is installed again.
#pragma once

#include "suite/basekit/programs/update_objects.h"
#include "suite/installdata/installdata.h"

enum InstallMode : int {
  installResetsLog = 0x01,    // at a fresh start
  installInteractive = 0x02,  // shows its pages
  installKeepsNewer = 0x04,   // never asks about replacing a newer file
  installWithoutProgress = 0x08,
  installQuiet = 0x20,
};

// 0: installed, or the version that is there may stay; 1: no window could be made; 2: the user or a
// required program ended it; 3 or 2: the installation could not be verified; negative: an error,
// which the user was told. `update` is null, or the update that installs the component.
extern "C" EXPORTED int Install(HWND parent, const char* script, int mode, CUpdateContext* update);
// Takes away what the script's install log records. 0, 1 as above, or -1 without a log.
extern "C" EXPORTED int Uninstall(HWND parent, const char* script, int resetLog);
// The files that a script installs. 0, or -1 when they can't be read.
extern "C" EXPORTED int GetFileList(CEntryList<CFileEntry>* list, const char* script);
// Deletes files and then the folders among the paths, all but those that other products share. 2
// when a file has to wait for the next start, else 0. The paths are used up.
extern "C" EXPORTED int OH_DeleteFiles(CStringArray& paths);
// An icon of "file,index"; null when there is none. The caller destroys it.
extern "C" EXPORTED HICON ExtractIconFromModule(const char* place, unsigned large);
