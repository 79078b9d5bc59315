#include "suite/dialprefs/registration.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/dialogs/message_box.h"

namespace dialprefs {
namespace {

CString wizardPath() {
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, "enrollwiz.dll");
  return path;
}

}  // namespace

RegServerLocation::RegServerLocation() : m_wizard(wizardPath().GetString()) { Set(TRUE); }
RegServerLocation::~RegServerLocation() { Set(FALSE); }

int RegServerLocation::Set(int prepared) const {
  int(WINAPI * function)(int) = nullptr;
  return m_wizard.find("InitRegServerLocation", function) ? function(prepared) : 0;
}

bool runTransaction(CWnd& owner, LONG action) {
  const RegServerLocation location;
  CConnectionDlg dialog(PD_REGSERVER | PD_MOVIE | PD_USE_EXISTING_CONNECTION, action, 0, &owner);
  if (dialog.DoModal() == IDOK) return true;
  showConnectionError(owner, dialog);
  return false;
}

void showConnectionError(CWnd& owner, CConnectionDlg& dialog) {
  if (dialog.GetError() == connectionCancelled || dialog.GetError() == connectionSucceeded) return;
  CString text, title, helpFile;
  DWORD helpId = 0;
  dialog.GetErrorInfo(text, helpId, helpFile);
  if (text.IsEmpty()) return;
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = owner;
  box.lpszText = text;
  box.lpszCaption = GetApplicationTitle(title, nullptr);
  box.uType = MB_OK | MB_ICONEXCLAMATION | (helpFile.IsEmpty() ? 0u : MB_HELP);
  box.lpszHelpFile = helpFile;
  box.dwHelpID = helpId;
  EMessageBoxEx(&box);
}

}  // namespace dialprefs
