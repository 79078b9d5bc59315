// Every dialog and page of the suite, as its template lays it out: no text is cut, no control
// covers another, no two have the same letter.
#include <fstream>
#include <memory>

#include "tests/suite/skinframe/program.h"
#include "tests/support/dialog_layout.h"

namespace {

class SuiteModule {
 public:
  explicit SuiteModule(const std::string& name)
      : name_(name), handle_(LoadLibraryEx(name.c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE)) {}
  ~SuiteModule() {
    if (handle_) FreeLibrary(handle_);
  }
  SuiteModule(const SuiteModule&) = delete;
  SuiteModule& operator=(const SuiteModule&) = delete;

  const std::string& name() const { return name_; }
  HMODULE handle() const { return handle_; }

  // A page as a window of its own. Null: there is no such template.
  std::unique_ptr<platform::DialogTemplate> dialogTemplate(int number) const {
    const auto found =
        handle_ ? platform::loadDialogTemplate(handle_, MAKEINTRESOURCE(number)) : nullptr;
    if (!found) return nullptr;
    auto copy = std::make_unique<platform::DialogTemplate>(*found);
    copy->style &= ~DWORD{WS_CHILD | DS_CONTROL | DS_MODALFRAME};
    copy->style |= WS_POPUP | WS_CAPTION;
    return copy;
  }

 private:
  std::string name_;
  HMODULE handle_;
};

std::vector<std::string> suiteModules() {
  std::ifstream list(SUITE_MODULES);
  std::vector<std::string> names;
  for (std::string name; std::getline(list, name);) names.push_back(name);
  return names;
}

}  // namespace

class Templates : public testing::TestWithParam<const char*> {
 protected:
  void look(const SuiteModule& module, int number, LPCDLGTEMPLATE dialogTemplate) {
    const std::string name = module.name() + " " + std::to_string(number);
    CEDialog dialog;
    AfxGetModuleState()->m_hCurrentResourceHandle = module.handle();
    const BOOL made = dialog.CreateIndirect(dialogTemplate);
    AfxGetModuleState()->m_hCurrentResourceHandle = GetModuleHandle(nullptr);
    ASSERT_TRUE(made) << name;
    dialog.ShowWindow(SW_SHOW);
    settle();
    savePicture(dialog, std::string(GetParam(), 5) + " " + name);
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty()) << name;
    dialog.DestroyWindow();
  }

 private:
  SkinnedProgram program_{GetParam()};
};

TEST_P(Templates, FitTheirTexts) {
  int count = 0;
  for (const std::string& name : suiteModules()) {
    const SuiteModule module(name);
    for (int number = 1; number <= 0x7FFF; ++number)
      if (const auto dialogTemplate = module.dialogTemplate(number)) {
        look(module, number, dialogTemplate.get());
        ++count;
      }
  }
  EXPECT_GT(count, 100);
}

INSTANTIATE_TEST_SUITE_P(All, Templates, testing::Values("SK001.DLL", "SK002.DLL"));
