#include "platform/kernel/kernel.h"
#include "tests/platform/modules/colour.h"

namespace {
// The log is a file, as nothing of the module outlives it.
void note(const std::string& what) {
  HANDLE log = CreateFile("C:\\paint.log", GENERIC_WRITE, FILE_SHARE_READ, nullptr, OPEN_ALWAYS,
                          FILE_ATTRIBUTE_NORMAL, nullptr);
  SetFilePointer(log, 0, nullptr, FILE_END);
  DWORD written = 0;
  WriteFile(log, what.data(), static_cast<DWORD>(what.size()), &written, nullptr);
  CloseHandle(log);
}

struct Palette {
  Palette() : names(1000, "a colour with a rather long name") {}
  ~Palette() { names.clear(); }
  std::vector<std::string> names;
};
Palette palette;
const HMODULE moduleAtFirst = platform::thisModule();
int attached = 0;
bool quiet = false;
}  // namespace

class Colour : public AnyColour {
 public:
  std::string name() const override { return "paint"; }
};

inline int& sharedCounter() {
  static int counter = 0;
  return counter;
}

extern "C" {

BOOL WINAPI DllMain(HINSTANCE, DWORD reason, LPVOID) {
  quiet = GetEnvironmentVariable("PAINT_QUIET", nullptr, 0) != 0;
  if (reason == DLL_PROCESS_ATTACH) attached = static_cast<int>(palette.names.size());
  if (!quiet)
    note(reason == DLL_PROCESS_ATTACH ? "attach " : palette.names.empty() ? "late " : "detach ");
  return TRUE;
}

AnyColour* MakeColour() {
  ++sharedCounter();
  return new Colour;
}
const char* NameOfColour() { return "paint"; }
void Refuse() { throw BadColour{"paint has run out"}; }
int CountAttached() { return attached + sharedCounter(); }
HMODULE ModuleAtFirst() { return moduleAtFirst; }
}
