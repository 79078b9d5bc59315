// A computer with the suite's connection manager, a modem and the account of one member.
#pragma once

#include "tests/suite/dialhub/support.h"

// The registry values are written before the manager registers itself, and "Home" is saved before
// it becomes the default; the tear-down asks the manager to close, so that it doesn't outlive the
// test.
class Member : public testing::Test {
 protected:
  void SetUp() override {
    dialtest::prepareComputer();
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        dialtest::programFolder());
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "UpdatePhoneType", DWORD(1));
    dialtest::Program("dialhub.exe /RegServer").exitCode();
    CStringArray modem;
    modem.Add(dialtest::modemName);
    SetKnownDeviceNames(modem);
    CProfile profile("Home");
    profile.SetSTR(CProfile::PW2, "Garden7", TRUE);
    // A tip would open a dialog that most tests don't answer.
    profile.SetBOOL(CProfile::StartupTips, FALSE);
    profile.Save();
    profile.SetDefault();
  }
  void TearDown() override { dialtest::Manager::ask(requestClose); }
};
