#include "suite/installdata/application_title.h"

#include "suite/installdata/library.h"
#include "suite/installdata/resource.h"
#include "suite/installdata/setup_cfg.h"

const char* GetApplicationTitle(CString& title, const char* script) {
  title.Empty();
  if (script) {
    CSetupCfg configuration;
    configuration.SetFile(script);
    title = configuration.GetTitle();
  }
  if (title.IsEmpty()) title = "Quorvanta 5.0";
  if (!CSetupData::IsComponentInstalled(nullptr)) {
    title += installdata::libraryString(IDS_SETUP_SUFFIX);
  }
  return title;
}

CString GetLogFile() {
  CSetupCfg configuration;
  configuration.SetFile("DIALER.CFG");
  return configuration.GetLogFile();
}
