// Stands for the sign-up wizard. What it does with the profile that was handed over is told by
// settings: "Fails", or a "NewName" for the account.
#include "suite/basekit/basekit.h"
#include "suite/profilestore/profile.h"

class CWnd;

extern "C" {

int WINAPI CreateProfile(int mode, CWnd*, int, const char*) {
  CAppReg orders("SignUp");
  orders.WriteProfileInt("", "Mode", static_cast<DWORD>(mode));
  if (orders.GetProfileInt("", "Fails", FALSE)) return 1223;
  CProfile account;
  account.SerializeEx(1);
  const CString name = orders.GetProfileString("", "NewName", "");
  if (!name.IsEmpty()) {
    account.SetSTR(CProfile::EmailAddress, name);
    account.SetSTR(CProfile::PrimEmailID, name.SpanExcluding("@"));
    account.SetName(name);
  }
  account.SetBOOL(CProfile::Dirty, FALSE);
  account.Save();
  account.SetDefault();
  account.SerializeEx(0);
  return 0;
}

int WINAPI InitRegServerLocation(int prepared) {
  CAppReg("SignUp").WriteProfileInt("", "Prepared", static_cast<DWORD>(prepared));
  return 0;
}

}  // extern "C"
