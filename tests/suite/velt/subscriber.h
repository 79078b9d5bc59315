// A program that signs a subscriber up, as the tests of the registration client play it: it has a
// progress object and hands the profile over through the archives.
#pragma once

#include "suite/basekit/basekit.h"
#include "suite/interfaces/progress.h"
#include "suite/interfaces/registration_client.h"
#include "suite/profilestore/profilestore.h"

// What the program was told, a line for each call.
struct Told {
  static std::vector<std::string>& lines();
  // What the user answers to the next questions.
  static HRESULT& answer();
};

class Subscriber {
 public:
  // A new installation in "C:\Suite" whose registration server listens at `port` of this computer.
  explicit Subscriber(WORD port, const char* host = "127.0.0.1");

  void connectTo(WORD port, const char* host = "127.0.0.1");

  // Each transaction gets it through the archive.
  CProfile profile;

  // Runs a whole transaction and reads the profile back. The result is that of GetResult.
  LONG run(LONG action);
  void start(LONG action);
  LONG finish();

  CComPtr<IVelt> velt;
};

void setDownloadLists(DWORD on);

inline const std::string installFolder = "C:\\Suite\\";
std::string readFile(const std::string& path);  // "<none>" without one
void writeFile(const std::string& path, const std::string& bytes);
// The names of all files in the installation folder, sorted.
std::string installedFiles();

// Everything that the suite traces while this lives.
class TraceReader {
 public:
  TraceReader();
  ~TraceReader();
  static std::string& text();

 private:
  HWND window_;
};
