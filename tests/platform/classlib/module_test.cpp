/*
 * Checks where string resources are found and how command-line parameters are sorted. The string
 * test writes two libraries to disk, loads them as data and lets them join and leave the chain;
 * ids held by one library and one id held by both show which library answered. The command-line
 * test feeds parameters to one object and reads the fields they set.
 */
#include "platform/classlib/classlib.h"
#include "platform/kernel/modules/resource_format.h"

namespace {

// A library of strings alone.
HMODULE libraryWith(LPCSTR path, const std::map<WORD, std::string>& strings) {
  std::vector<platform::ResourceItem> items;
  for (const auto& [id, text] : strings) {
    const auto* const bytes = reinterpret_cast<const BYTE*>(text.data());
    items.push_back({6, id, "", "", {bytes, text.size()}});
  }
  const std::string block = platform::writeResources(items);
  // The temporary file object closes the file at the end of this statement, before the library is
  // loaded from it.
  CFile(path, CFile::modeCreate | CFile::modeWrite)
      .Write(block.data(), static_cast<UINT>(block.size()));
  return LoadLibraryEx(path, HANDLE(), LOAD_LIBRARY_AS_DATAFILE);
}

// The old text makes a failed load visible: a plain "none" means that the load failed and also
// emptied the string.
std::string stringOf(UINT id) {
  CString text("old");
  return text.LoadString(id) ? text.GetString() : "none" + std::string(text);
}

}  // namespace

TEST(Modules, StringsAreFoundAlongTheChain) {
  const HMODULE shell = libraryWith("C:\\shell.dll", {{100, "shell"}, {101, "shell only"}});
  const HMODULE mail = libraryWith("C:\\mail.dll", {{100, "mail %1"}, {102, "mail only"}});
  ASSERT_TRUE(shell && mail);
  EXPECT_EQ(stringOf(100), "none");

  AFX_EXTENSION_MODULE extension;
  ASSERT_TRUE(AfxInitExtensionModule(extension, shell));
  // The object links itself into the chain, so its pointer is not kept.
  new CDynLinkLibrary(extension);
  EXPECT_EQ(stringOf(100), "shell");
  {
    // A component looks into its own module first and still finds the shell's strings.
    AFX_MANAGE_STATE(platform::moduleState(mail));
    EXPECT_EQ(AfxGetResourceHandle(), mail);
    EXPECT_EQ(stringOf(101), "shell only");
    CString text;
    AfxFormatString1(text, 100, "box");
    EXPECT_STREQ(text, "mail box");
    text.Format(102);
    EXPECT_STREQ(text, "mail only");
  }
  EXPECT_EQ(stringOf(102), "none");

  // The last one that joined comes first, but joining again changes nothing.
  AFX_EXTENSION_MODULE second;
  ASSERT_TRUE(AfxInitExtensionModule(second, mail));
  new CDynLinkLibrary(second);
  new CDynLinkLibrary(extension);
  EXPECT_EQ(stringOf(100), "mail %1");
  AfxTermExtensionModule(second);
  EXPECT_EQ(stringOf(100), "shell");

  // One call takes the extension out, though two objects were made for it.
  AfxTermExtensionModule(extension);
  EXPECT_EQ(stringOf(101), "none");
}

TEST(CommandLine, KnowsFilesAndTheSwitchesOfServers) {
  CCommandLineInfo info;
  info.ParseParam("embedding", TRUE, FALSE);
  info.ParseParam("C:\\a.eml", FALSE, TRUE);
  EXPECT_TRUE(info.m_bRunEmbedded);
  EXPECT_FALSE(info.m_bRunAutomated);
  EXPECT_STREQ(info.m_strFileName, "C:\\a.eml");
  // No switch asked for this; the file name alone selects it.
  EXPECT_EQ(info.m_nShellCommand, CCommandLineInfo::FileOpen);
}
