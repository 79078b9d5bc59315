// Stands in for another firm's program: notes its command line in C:\started.txt, and the commands
// that its window gets in C:\commands.txt. Under the name of a mail program it has such a window.
#include <fstream>

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/windows.h"

namespace {

void note(LPCSTR path, const CString& line) {
  CStdioFile file;
  if (!file.Open(path, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite)) return;
  file.SeekToEnd();
  file.WriteString(line + "\n");
  file.Close();
}

LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_COMMAND) {
    CString line;
    line.Format("%lx", static_cast<DWORD>(wParam));
    note("C:\\commands.txt", line);
    PostQuitMessage(0);
  }
  return DefWindowProc(window, message, wParam, lParam);
}

}  // namespace

int WINAPI WinMain(HINSTANCE instance, HINSTANCE, LPSTR, int) {
  const CString command(GetCommandLine());
  note("C:\\started.txt", command);
  if (CString(command).MakeLower().Find("eudora") < 0) return 0;
  WNDCLASS windowClass{};
  windowClass.lpfnWndProc = procedure;
  windowClass.hInstance = instance;
  windowClass.lpszClassName = "EudoraMainWindow";
  RegisterClass(&windowClass);
  CreateWindowEx(0, "EudoraMainWindow", "Eudora - In", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 200,
                 100, HWND(), HMENU(), instance, nullptr);
  for (MSG message; GetMessage(&message, HWND(), 0, 0) > 0;) DispatchMessage(&message);
  return 0;
}
