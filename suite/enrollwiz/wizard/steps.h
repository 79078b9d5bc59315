// The steps that the wizard walks, as the install script lists them.
#pragma once

#include "platform/classlib/classlib.h"

// The built-in steps. Others are "Function@Library".
enum Step : int {
  stepOutside = 0,
  stepMainMenu = 2,
  stepInstallType = 3,
  stepSetup = 4,
  stepLicense = 5,
  stepRegistration = 6,  // is followed by the steps of what the user chose
  stepAccountEnd = 7,
  stepMemberInfo = 8,
  stepAccessInfo = 9,
  stepProducts = 10,
  stepPhones = 11,
  stepDownload = 12,
  stepUpload = 13,
  stepPrint = 14,
  stepSoftware = 15,
  stepTutor = 16,
  stepTutorPlay = 17,
  stepMailboxInfo = 18,
  stepMemberInfoUpdate = 19,
  stepAccessInfoUpdate = 20,
  stepConvertOldAccounts = 21,
  stepNetConfig = 22,
  stepWelcome = 23,
  stepReferral = 24,
  stepDeviceConfig = 25,
  stepInitializeCOM = 26,
  stepPaymentMethod = 27,
  stepPaymentMethodUpdate = 28,
};

// "$9", under which a step's progress is kept too.
CString stepId(int step);
// A line of a step list as an id; what isn't a built-in step's name stays as it is.
CString stepId(const CString& line);
int stepOf(const CString& id);

// The list with this number (IDS_…_ORDER). False when the script has none.
bool readSteps(UINT order, CStringArray& steps);
