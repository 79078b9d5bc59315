// Any bytes as an install script: every reader of it returns.
#include "suite/basekit/files/files.h"
#include "suite/installdata/installdata.h"
#include "tests/fuzz/support.h"

// Hands the fuzzer's bytes to the setup script parser as a file, then calls its readers one after
// another on the same CSetupCfg. Results are dropped, so an input counts as a failure only when a
// reader crashes, hangs or trips a checker. startOnOwnDesktop has to come before anything else of
// the suite, so it runs here, once, ahead of the first input.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  startOnOwnDesktop();
  return 0;
}

namespace {

// Entry is deduced from the member pointer, so one line serves each list reader, and each starts
// with an empty list.
template <class Entry>
void read(CSetupCfg& script, LONG (CSetupCfg::*reader)(CEntryList<Entry>&)) {
  CEntryList<Entry> list;
  (script.*reader)(list);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr char path[] = "C:\\FUZZ.CFG";
  // The input has no closing zero, so the string takes its length from size.
  RewriteFile(path, CString(std::string(reinterpret_cast<const char*>(data), size)));
  CSetupCfg script;
  script.SetFile(path);
  read(script, &CSetupCfg::GetSetupFiles);
  read(script, &CSetupCfg::GetStopPrograms);
  read(script, &CSetupCfg::GetRegistryFiles);
  read(script, &CSetupCfg::GetShortCuts);
  read(script, &CSetupCfg::GetMedia);
  read(script, &CSetupCfg::GetCapsules);
  read(script, &CSetupCfg::GetRunPrograms);
  read(script, &CSetupCfg::GetMenuButtons);
  CEntryList<CMessageEntry> messages;
  script.GetMessages(messages, 0);
  CRegCmdArray commands;
  script.GetRegCommands(commands);
  CConditionalEntry condition;
  script.GetConditional("Check", condition);
  CMediaEntry clip;
  script.GetMediaEntry("Welcome", clip);
  CCfgVersionInfo version;
  script.GetCfgVersionInfo(version);
  CString text;
  script.GetLoginScript(1, text);
  script.GetWelcomeText(text, TRUE);
  return 0;
}
