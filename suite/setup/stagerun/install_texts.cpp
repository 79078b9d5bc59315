#include "suite/setup/stagerun/install_texts.h"

#include "platform/kernel/kernel.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/skinframe/skinframe.h"

CString installText(UINT id, const char* first, const char* second) {
  CString text;
  AfxFormatString2(text, id, first, second);
  return text;
}

CString installTextOf(UINT id, const char* text) {
  CString result(MAKEINTRESOURCE(static_cast<int>(id)));
  result.Replace("%s", text);
  return result;
}

static CString systemErrorText(LONG error) {
  char text[512] = "";
  FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr,
                static_cast<DWORD>(error), 0, text, sizeof text, nullptr);
  CString result(text);
  result.TrimRight();
  return result;
}

void ShowSystemError(CWnd* owner, UINT id, const char* path, LONG error) {
  CString caption = installText(IDS_ERROR);
  if (owner) owner->GetWindowText(caption);
  EMessageBox(owner ? owner : AfxGetMainWnd(), installText(id, path, systemErrorText(error)),
              caption, MB_ICONERROR);
}
