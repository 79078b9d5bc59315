// A computer with a profile, a site, and a program with the suite's look.
#pragma once

#include <filesystem>

#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/pace.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/profilestore/profilestore.h"
#include "suite/sitedrop/engine/ftp_site.h"
#include "suite/sitedrop/transfer/file_transfer.h"
#include "suite/siteprefs/ftp.h"
#include "suite/skinframe/skinframe.h"
#include "tests/platform/windows/test_window.h"
#include "tests/servers/ftp_servers/ftp_server.h"
#include "tests/support/message_box.h"

inline constexpr char profileName[] = "ann";

class WebSpace : public testing::Test {
 protected:
  // Members are built before this body runs, so app_ already exists when AfxWinInit looks for the
  // program's CWinApp. A derived fixture chooses another look through the argument.
  explicit WebSpace(const char* theme = "SK001.DLL") : app_("Test") {
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    InitUtilsDLL();
    InitProfileDLL();
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\Quorvanta"));
    InitGuiDLL();
    EXPECT_TRUE(InitGuiData(theme, themeBesideProgram, FALSE));
    CProfile profile;
    profile.SetName(profileName);
    profile.Save(profileName);
    CProfile::SetDefault(profileName);
    CreateDirectoryPath("C:\\Web");
  }
  ~WebSpace() override { AfxWinTerm(); }

  // Runs after the constructor and skips tests that start no server as well.
  void SetUp() override {
    if (!FtpServer::canRun()) GTEST_SKIP() << "the servers need root";
  }

  static FtpSiteValues valuesOf(const FtpServer& server) {
    FtpSiteValues values;
    values.name = "Test Site";
    values.server = server.address().c_str();
    values.anonymous = FALSE;
    values.userName = "ann";
    values.password = "secret";
    return values;
  }
  // Creates missing folders first, on a copy of the path because PathCutFileName changes its
  // argument. A time of 0 leaves the file with the time of writing.
  static void write(const CString& path, const std::string& content, std::time_t time = 0) {
    CString folder = path;
    CreateDirectoryPath(PathCutFileName(folder));
    CFile file(path, CFile::modeCreate | CFile::modeWrite);
    file.Write(content.data(), static_cast<UINT>(content.size()));
    CTime stamp(time);
    if (time) FileSetTime(file, stamp, fileTimeModified);
  }
  // A missing file reads as "(none)", so that it can be told from an empty one.
  static std::string read(const char* path) {
    return FileExists(path) ? std::string(readFileContent(path).GetString()) : "(none)";
  }

  CWinApp app_;
};

class Watcher final : public CTransferWatcher {
 public:
  void ShowFile(const CString&, const CString&) override {}
  void AddBytes(ULONGLONG bytes) override {
    count += bytes;
    // The callback is taken out before it is called, so it runs once, even if it leads back to
    // AddBytes.
    if (count > 0 && onFirstBytes) std::exchange(onFirstBytes, nullptr)();
  }
  void SkipBytes(ULONGLONG) override {}
  BOOL IsCancelled() override { return count >= limit; }
  ULONGLONG count = 0;
  // The highest value means that nothing is cancelled in practice; 0 cancels before the first
  // byte.
  ULONGLONG limit = ~ULONGLONG{0};
  std::function<void()> onFirstBytes;
};
