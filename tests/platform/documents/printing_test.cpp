// A view on paper: the pages that were asked for, as one job for the printer.
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/profile.h"
#include "platform/windows/painting/printer.h"
#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {

// Prints a view and drives a printer context by hand. The first test puts a shell script named lp
// at the front of PATH, so the job that PagesView prints ends as files in the test's own folder,
// where contents reads them back. The second test calls StartDoc, StartPage, EndPage, AbortDoc and
// EndDoc itself and looks whether the output file exists afterwards.
std::string contents(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

class PagesView : public SketchView {
 public:
  std::vector<UINT> printed;

 protected:
  BOOL OnPreparePrinting(CPrintInfo* info) override {
    info->SetMaxPage(2);
    // A direct job takes the default printer without the print dialog, which would wait here for
    // an answer.
    info->m_bDirect = TRUE;
    return DoPreparePrinting(info);
  }
  void OnPrint(CDC* context, CPrintInfo* info) override {
    EXPECT_TRUE(context->IsPrinting());
    EXPECT_EQ(context->GetDeviceCaps(TECHNOLOGY), DT_RASPRINTER);
    printed.push_back(info->m_nCurPage);
    SketchView::OnPrint(context, info);
  }
};

}  // namespace

TEST(Printing, PagesGoToThePrinterAsOneJob) {
  Desk desk;
  DeskFrame& frame = desk.open();
  // The device entry names the default printer, so it has to be written before the view prints.
  WriteProfileString("windows", "device", "Kitchen,WINSPOOL,LPT1:");
  WriteProfileString("devices", "Kitchen", "WINSPOOL,LPT1:");

  // Stands for the host's printing: keeps what it is given.
  const std::string folder = hostPath("C:\\");
  {
    std::ofstream script(folder + "/lp");
    // The empty loop runs through the arguments and leaves the last one, the path of the document,
    // in "last".
    script << "#!/bin/sh\necho \"$@\" > '" << folder << "/job'\nfor last; do :; done\n"
           << "cp \"$last\" '" << folder << "/job.pdf'\n";
  }
  chmod((folder + "/lp").c_str(), 0755);
  // The folder stands first, so this lp is found before one of the host.
  platform::setHostVariable("PATH", folder + ":" + getenv("PATH"));

  auto* const view = new PagesView;
  ASSERT_TRUE(view->CWnd::Create(nullptr, nullptr, WS_CHILD, CRect(0, 0, 10, 10), &frame, 900));
  view->OnFilePrint();
  EXPECT_EQ(view->printed, (std::vector<UINT>{1, 2}));
  EXPECT_EQ(contents(folder + "/job.pdf").substr(0, 5), "%PDF-");
  EXPECT_NE(contents(folder + "/job").find("-d Kitchen"), std::string::npos);
  view->DestroyWindow();
}

TEST(Printing, AJobThatFailsLeavesNothing) {
  const HDC paper = CreateDC("WINSPOOL", "Kitchen", nullptr, nullptr);
  const DOCINFO job{sizeof(DOCINFO), "Letter", "C:\\letter.pdf", nullptr, 0};
  EXPECT_EQ(StartPage(paper), SP_ERROR) << "no job yet";
  ASSERT_GT(StartDoc(paper, &job), 0);
  EXPECT_GT(StartPage(paper), 0);
  EXPECT_GT(EndPage(paper), 0);
  EXPECT_GT(AbortDoc(paper), 0);
  // The finished page does not save the file: aborting takes the whole job back.
  EXPECT_EQ(GetFileAttributes("C:\\letter.pdf"), INVALID_FILE_ATTRIBUTES);
  // The context takes a new job after the aborted one.
  ASSERT_GT(StartDoc(paper, &job), 0);
  EXPECT_GT(EndDoc(paper), 0) << "a job without pages is none";
  EXPECT_EQ(GetFileAttributes("C:\\letter.pdf"), INVALID_FILE_ATTRIBUTES);
  DeleteDC(paper);
}
