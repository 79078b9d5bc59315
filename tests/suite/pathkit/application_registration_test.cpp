#include "suite/pathkit/application_registration.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"

namespace {

CString defaultValue(const char* key) {
  CRegistry registry;
  CString text = "no key";
  if (registry.Connect(HKEY_CLASSES_ROOT) && registry.OpenKey(key)) registry.GetValue("", text);
  return text;
}

TEST(ApplicationRegistration, PassesFromProgramToProgram) {
  CApplicationRegistration web("test-http");
  EXPECT_STREQ(web.GetOpenCommand(), "");
  EXPECT_FALSE(web.IsApplicationRegistered("Browser"));
  EXPECT_STREQ(defaultValue("test-http"), "no key") << "reading makes nothing";

  EXPECT_TRUE(web.RegisterApplication("browser.exe \"%1\"", "[open(\"%1\")]", "Browser", "System",
                                      "browser.exe /p"));
  EXPECT_TRUE(web.IsApplicationRegistered("BROWSER"));
  EXPECT_STREQ(web.GetOpenCommand(), "browser.exe \"%1\"");
  EXPECT_STREQ(defaultValue("test-http\\shell\\open\\ddeexec"), "[open(\"%1\")]");
  EXPECT_STREQ(defaultValue("test-http\\shell\\open\\ddeexec\\Topic"), "System");
  EXPECT_STREQ(defaultValue("test-http\\shell\\print\\command"), "browser.exe /p");

  EXPECT_TRUE(web.RegisterApplication("other.exe", nullptr, nullptr, nullptr, nullptr));
  EXPECT_FALSE(web.IsApplicationRegistered("Browser"));
  EXPECT_STREQ(defaultValue("test-http\\shell\\open\\ddeexec"), "no key");
  EXPECT_TRUE(web.RegisterApplication("other.exe", "", "", "", "")) << "there is none to delete";
}

TEST(ApplicationRegistration, KeepsValuesOfTheClass) {
  CApplicationRegistration page("test-page");
  CString text = "old";
  EXPECT_FALSE(page.GetValue("URL Protocol", text));
  EXPECT_STREQ(text, "");
  EXPECT_TRUE(page.SetValue("URL Protocol", "x"));
  EXPECT_TRUE(page.GetValue("URL Protocol", text));
  EXPECT_STREQ(text, "x");
  EXPECT_TRUE(page.SetValue("", "Page"));
  EXPECT_STREQ(defaultValue("test-page"), "Page");
  EXPECT_TRUE(page.SetDefaultIcon("browser.exe,2"));
  EXPECT_STREQ(defaultValue("test-page\\DefaultIcon"), "browser.exe,2");
  EXPECT_FALSE(CApplicationRegistration("").SetValue("x", "y"));
}

}  // namespace
