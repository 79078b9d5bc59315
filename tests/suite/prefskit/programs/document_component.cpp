// Stands for the shell's component that belongs to a settings component.
#include "platform/kernel/kernel.h"

extern "C" {

// As if another client had been chosen while the shell runs.
int NotifyCfgChange(const char* profile) {
  WritePrivateProfileString("Component", "Changed", profile, "C:\\component.ini");
  return 3;
}

int SetDefaultMail(const char* program, const char*) {
  WritePrivateProfileString("Component", "Mail", program, "C:\\component.ini");
  return 1;
}

}  // extern "C"
