#include "platform/windows/manager/control_procedure.h"

namespace platform {

void registerControlClass(LPCSTR name, WNDPROC procedure, UINT classStyle, ControlCursor cursor) {
  WNDCLASS control{};
  control.style = CS_GLOBALCLASS | classStyle;
  control.lpfnWndProc = procedure;
  control.hCursor = LoadCursor(nullptr, MAKEINTRESOURCE(static_cast<int>(cursor)));
  control.lpszClassName = name;
  RegisterClass(&control);
}

}  // namespace platform
