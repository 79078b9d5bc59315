// The WebSpace window and its dialogs.
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "platform/kernel/processes/host_environment.h"
#include "platform/windows/painting/surface.h"
#include "suite/provider/provider.h"
#include "suite/sitedrop/dialogs/find_dialog.h"
#include "suite/sitedrop/dialogs/login_dialog.h"
#include "suite/sitedrop/dialogs/overwrite_dialog.h"
#include "suite/sitedrop/dialogs/properties_dialog.h"
#include "suite/sitedrop/dialogs/remote_folder_dialog.h"
#include "suite/sitedrop/dialogs/synchronize_dialog.h"
#include "suite/sitedrop/items/quota_page.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/sites/site_manager.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "suite/sitedrop/window/site_folder.h"
#include "suite/sitedrop/window/web_space_document.h"
#include "suite/sitedrop/window/web_space_frame.h"
#include "tests/suite/sitedrop/web_space.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/shown_area.h"

using namespace platform::test;
using testing::IsEmpty;

namespace {

class MainFrame : public CBaseMDIFrameWnd {};

// Goes by way of the middle, from (100, 40) to (300, 80) through (200, 60), because a control
// takes a press for a drag only once the mouse has moved some way with the button down. The last
// move then arrives over the target.
void drag(POINT from, POINT to) {
  moveMouse(from);
  pump();
  pressMouse();
  moveMouse({(from.x + to.x) / 2, (from.y + to.y) / 2});
  moveMouse(to);
  releaseMouse();
  pump();
}

class WebSpaceWindow : public WebSpace {
 protected:
  using WebSpace::WebSpace;

  // Saves the account before the window exists, so that the document finds it when it opens, and
  // returns once the remote pane is idle and in the state that connects asks for. A test that
  // wants to connect by itself passes FALSE.
  void open(const FtpServer& server, const char* password = "secret", BOOL connects = TRUE) {
    CFtp settings;
    settings.Load(profileName);
    settings.SetAccount("ann");
    settings.SetPassword(password);
    settings.SetFTPServer(server.address().c_str());
    settings.SetAutoConnect(connects);
    settings.Save(profileName);
    auto* const kind =
        new CBaseMultiDocTemplate(IDR_WEBSPACE, RUNTIME_CLASS(CFTPBaseDoc),
                                  RUNTIME_CLASS(CChildFrame), RUNTIME_CLASS(CLocalDrives));
    app_.AddDocTemplate(kind);
    // Frame windows free themselves when they are destroyed, which is why the tests end with
    // DestroyWindow and no delete.
    main_ = new MainFrame;
    app_.m_pMainWnd = main_;
    ASSERT_TRUE(main_->Create(nullptr, "Quorvanta", WS_OVERLAPPEDWINDOW, CRect(20, 20, 1000, 700)));
    main_->ShowWindow(SW_SHOW);
    document_ = kind->OpenDocumentFile(nullptr);
    ASSERT_TRUE(document_);
    frame_ = static_cast<CChildFrame*>(static_cast<CFTPBaseDoc*>(document_)->GetActiveFrame());
    // The document knows its views only as CView, so the two panes are told apart by their class.
    POSITION position = document_->GetFirstViewPosition();
    while (position) {
      CView* const view = document_->GetNextView(position);
      if (auto* const local = dynamic_cast<CLocalDrives*>(view)) local_ = local;
      if (auto* const remote = dynamic_cast<CRemoteDrives*>(view)) remote_ = remote;
    }
    ASSERT_TRUE(local_ && remote_);
    pump();
    ASSERT_TRUE(
        pumpUntil([&] { return remote_->IsConnected() == connects && !remote_->IsBusy(); }));
  }
  // None of these is owned here. They are set by open() and hold until main_ is destroyed or the
  // document closes; a second open() replaces them.
  MainFrame* main_ = nullptr;
  CDocument* document_ = nullptr;
  CChildFrame* frame_ = nullptr;
  CLocalDrives* local_ = nullptr;
  CRemoteDrives* remote_ = nullptr;
};

}  // namespace

TEST_F(WebSpaceWindow, CopiesFilesBesideTheUsersWork) {
  const FtpServer server;
  server.write("news.htm", "news");
  server.write("img/logo.gif", "gif");
  write("C:\\Web\\index.htm", "<html>");
  write("C:\\Web\\old\\a.txt", "a");
  open(server);
  local_->ShowFolder("C:\\Web");
  savePicture(*main_, "webspace");
  local_->GetList().SelectAll();
  EXPECT_EQ(local_->GetList().GetSelected().GetSize(), 2);
  // The command only starts the transfer, which works in a thread of its own. The test therefore
  // pumps messages until no transfer is running before it looks at the server.
  frame_->SendMessage(WM_COMMAND, ID_UPLOAD);
  EXPECT_TRUE(pumpUntil([&] { return CTransferThread::CountRunning() == 0; }));
  EXPECT_EQ(server.read("index.htm"), "<html>");
  EXPECT_EQ(server.read("old/a.txt"), "a");
  // The remote pane reads its folder anew after the upload; the row must be there before rows are
  // looked up by number below.
  ASSERT_TRUE(pumpUntil([&] { return remote_->GetList().FindFile("index.htm") >= 0; }));

  remote_->GetList().SetItemState(remote_->GetList().FindFile("img"), LVIS_SELECTED, LVIS_SELECTED);
  frame_->SendMessage(WM_COMMAND, ID_DOWNLOAD);
  EXPECT_TRUE(pumpUntil([&] { return local_->GetList().FindFile("img") >= 0; }));
  EXPECT_EQ(read("C:\\Web\\img\\logo.gif"), "gif");
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, NoTransferHidesAnother) {
  CProgressDlg first(CProgressDlg::upload, "Site"), second(CProgressDlg::upload, "Site");
  ASSERT_TRUE(first.Create() && second.Create());
  CRect upper, lower;
  first.GetWindowRect(&upper);
  second.GetWindowRect(&lower);
  // The second window begins more than the height of a title bar below the first, so the first
  // one's title stays visible.
  EXPECT_GT(lower.top, upper.top + GetSystemMetrics(SM_CYCAPTION));
  first.DestroyWindow();
  second.DestroyWindow();
}

TEST_F(WebSpaceWindow, ShowsWhatOtherProgramsDoInItsFolder) {
  const FtpServer server;
  write("C:\\Web\\index.htm", "<html>");
  open(server);
  local_->ShowFolder("C:\\Web");
  CLocalFileList& list = local_->GetList();
  // Selected before the folder changes, because reading it anew must keep the selection with the
  // name, whatever row that has afterwards.
  list.SetItemState(list.FindFile("index.htm"), LVIS_SELECTED, LVIS_SELECTED);
  write("C:\\Web\\index.htm", "<html><title>Anna");
  write("C:\\Web\\cats.htm", "<html>");
  EXPECT_TRUE(pumpUntil([&] { return list.FindFile("cats.htm") >= 0; }));
  ASSERT_EQ(list.GetSelected().GetSize(), 1);
  EXPECT_EQ(list.GetSelected()[0].m_strName, "index.htm");
  // 6 characters for the first tag, 7 for the second and 4 for the name; the row must no longer
  // show the 6 bytes of the first version.
  EXPECT_EQ(list.GetSelected()[0].m_nSize, 17);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, LeavesTheRowsAsTheyAreWhileItAsksAboutOneOfThem) {
  const FtpServer server;
  write("C:\\Web\\a.htm", "new");
  write("C:\\Web\\index.htm", "old");
  open(server);
  local_->ShowFolder("C:\\Web");
  CLocalFileList& list = local_->GetList();
  const auto showsCats = [&] { return list.FindFile("cats.htm") >= 0; };
  // Runs while the question is open, in the middle of the renaming. If the list took up cats.htm
  // now, rows could shift under the operation that is still using them.
  answer("Confirm File Operation", [&](HWND box) {
    write("C:\\Web\\cats.htm", "<html>");
    // The timer message is sent by hand, so that the list has a thousand chances to look for
    // changes without the test having to wait for them.
    for (int looks = 0; looks < 1000; ++looks) list.SendMessage(WM_TIMER, 100);
    EXPECT_FALSE(showsCats());
    SendMessage(box, WM_COMMAND, IDYES, 0);
  });
  list.SetItemState(list.FindFile("a.htm"), LVIS_SELECTED, LVIS_SELECTED);
  list.Rename();
  // Lets the edit field of the row appear, which then receives the typed name; the return at its
  // end finishes the renaming.
  pump();
  type("index.htm\r");
  // What was held back during the question must still be shown afterwards.
  EXPECT_TRUE(pumpUntil(showsCats));
  EXPECT_EQ(read("C:\\Web\\index.htm"), "new");
  EXPECT_LT(list.FindFile("a.htm"), 0);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, AsksBeforeItOpensAProgramThatCameFromASite) {
  // The hundred blanks push the true ending out of sight, so that the name looks like that of a
  // picture.
  const std::string name = "photo.jpg" + std::string(100, ' ') + ".exe";
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  const FtpServer server;
  // The running test itself serves as the program, so that the download is a real executable.
  server.write(name, platform::readHostFile(platform::hostPath(program)).value_or(""));
  open(server);
  local_->ShowFolder("C:\\Web");
  remote_->GetList().SetItemState(remote_->GetList().FindFile(name.c_str()), LVIS_SELECTED,
                                  LVIS_SELECTED);
  frame_->SendMessage(WM_COMMAND, ID_DOWNLOAD);
  ASSERT_TRUE(pumpUntil([&] { return local_->GetList().FindFile(name.c_str()) >= 0; }));
  EXPECT_TRUE(pumpUntil([&] { return CTransferThread::CountRunning() == 0; }));
  CLocalFileList& list = local_->GetList();
  // The row is looked up anew for each double click. The click goes to the icon, as the label with
  // its many blanks may reach far to the right.
  const auto doubleClicks = [&] {
    CRect row;
    list.GetItemRect(list.FindFile(name.c_str()), row, LVIR_ICON);
    list.ClientToScreen(&row);
    doubleClick(row.CenterPoint());
    pump();
  };
  // The question shows the run of blanks as a single one, which brings the ending back into view.
  // The first double click is answered with no, the second with yes.
  answer("photo.jpg .exe", IDNO);
  doubleClicks();
  answer("photo.jpg .exe", IDYES);
  answerBox("cannot be opened");  // no installation has brought it
  doubleClicks();
  // Each prepared answer was used, so both questions and the message after the yes did appear.
  EXPECT_THAT(unanswered(), IsEmpty());
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, TellsHowFullTheWebSpaceIs) {
  // The profile names a search page in C:\Provider; the quota page is expected beside it, under
  // the name of the person.
  write("C:\\Provider\\Quota\\ann", "Your disk quota is:  6 megabytes. Total: 1.5 megabytes");
  CProfile profile(profileName);
  profile.SetSTR(CProfile::Search, "file:///C:/Provider/Search");
  profile.Save(profileName);
  const FtpServer server;
  open(server);
  auto& bar = dynamic_cast<CStatusBar&>(*frame_->GetDlgItem(AFX_IDW_STATUS_BAR));
  // The status bar fills its panes when MFC's idle message arrives. Here it is sent by hand at
  // each look, since the test's own loop need not become idle.
  const auto shows = [&](int pane, const char* text) {
    return pumpUntil([&] {
      bar.SendMessage(WM_IDLEUPDATECMDUI, TRUE);
      return bar.GetPaneText(pane) == text;
    });
  };
  EXPECT_TRUE(shows(1, "Quota: 6.0 MB"));
  EXPECT_TRUE(shows(2, "In use: 1.50 MB"));
  const CString site = server.address().c_str();
  // 1,048,576 bytes are one megabyte, so 1.50 becomes 2.50. The address is passed as a pointer to
  // a local string, which is sound because SendMessage returns only after the message is handled.
  frame_->SendMessage(WM_UPLOAD_DONE, 1048576, reinterpret_cast<LPARAM>(&site));
  EXPECT_EQ(bar.GetPaneText(2), "In use: 2.50 MB") << "at once, though nobody moves the mouse";

  // With 2.5 of 6 megabytes in use, 7 more would make 9.5, so the upload has to ask first.
  write("C:\\Web\\film.avi", std::string(7 * 1048576, 'f'));
  local_->ShowFolder("C:\\Web");
  local_->GetList().SelectAll();
  answerBox("This may exceed your limit", 1);  // no
  frame_->SendMessage(WM_COMMAND, ID_UPLOAD);
  EXPECT_TRUE(pumpUntil([&] { return CTransferThread::CountRunning() == 0; }));
  EXPECT_THAT(unanswered(), IsEmpty());
  EXPECT_FALSE(server.has("film.avi"));
  savePicture(*main_, "webspace-quota");
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, SaysThatItWaitsForAServerThatDoesNotAnswer) {
  // This socket listens but nobody accepts. The system still completes the connection, so the
  // client gets through and then waits for a greeting that doesn't come. Bound to port 0, it is
  // given a free port, which getsockname tells.
  const int silent = ::socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof place;
  ASSERT_EQ(::bind(silent, reinterpret_cast<sockaddr*>(&place), length), 0);
  ASSERT_EQ(::listen(silent, 1), 0);
  ::getsockname(silent, reinterpret_cast<sockaddr*>(&place), &length);
  const FtpServer server;
  open(server, "secret", FALSE);
  // Fetched here because MFC keeps its window objects per thread; the other thread can then read
  // the text through the plain handle.
  const HWND line = frame_->GetDlgItem(AFX_IDW_STATUS_BAR)->m_hWnd;
  std::string said;
  // ConnectToWebSpace blocks this thread, so a second one plays the person who reads the status
  // bar and then stops the attempt. It looks 600 times, 50 milliseconds apart, and stops after
  // about 30 seconds in any case, so the test ends even if the text doesn't appear.
  std::thread person([&] {
    for (int i = 0; i < 600 && said != "Waiting for the server..."; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      char text[100] = "";
      GetWindowText(line, text, sizeof text);
      said = text;
    }
    remote_->Stop();
  });
  FtpSiteValues values = valuesOf(server);
  values.server = ("127.0.0.1:" + std::to_string(ntohs(place.sin_port))).c_str();
  EXPECT_FALSE(remote_->ConnectToWebSpace(values));
  // Only after the join may this thread read what the other has written to said.
  person.join();
  ::close(silent);
  EXPECT_EQ(said, "Waiting for the server...");
  char text[100] = "";
  GetWindowText(line, text, sizeof text);
  // The message about waiting must not stay behind after the attempt is over.
  EXPECT_STREQ(text, "Ready");
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, OffersOnlyWhatHasSomethingToWorkOn) {
  const FtpServer server;
  server.write("there.htm", "x");
  write("C:\\Web\\here.htm", "x");
  write("C:\\Web\\site\\.htaccess", "x");
  open(server);
  local_->ShowFolder("C:\\Web");
  // Returns the names of the commands that are enabled while the given pane is active, in a fixed
  // order, so that one comparison covers both what is offered and what isn't.
  const auto offered = [&](CView* pane) {
    frame_->SetActiveView(pane);
    // MFC enables and disables the buttons when the thread is idle; without this call they would
    // show the state of before.
    AfxGetThread()->OnIdle(0);
    std::string names;
    for (const auto& [name, command] :
         {std::pair("delete ", ID_DELETE), {"properties ", ID_PROPERTIES}}) {
      // Asks the frame as a menu would. The title of the pane is borrowed to take the answer:
      // DoUpdate enables or disables it, the test reads that, and it is enabled again for the next
      // command.
      CCmdUI item;
      item.m_nID = static_cast<UINT>(command);
      item.m_pOther = local_->GetDlgItem(IDC_PANE_TITLE);
      item.DoUpdate(frame_, TRUE);
      if (item.m_pOther->IsWindowEnabled()) names += name;
      item.m_pOther->EnableWindow();
    }
    for (const auto& [name, id] : {std::pair("download ", IDC_DOWNLOAD), {"upload ", IDC_UPLOAD}})
      if (local_->GetDlgItem(id)->IsWindowEnabled()) names += name;
    return names;
  };
  EXPECT_EQ(offered(local_), "");
  savePicture(*main_, "webspace-nothing-selected");
  local_->GetList().SelectAll();
  EXPECT_EQ(offered(local_), "delete properties upload ");
  // Uploading depends on the selection in the local pane, so it stays on offer while the remote
  // pane is active; deleting depends on the active pane, where nothing is selected yet.
  EXPECT_EQ(offered(remote_), "upload ");
  remote_->GetList().SelectAll();
  EXPECT_EQ(offered(remote_), "delete properties download upload ");

  answerBox("C:\\Web\\site\\.htaccess");  // hidden files don't stay behind without a word
  frame_->SendMessage(WM_COMMAND, ID_UPLOAD);
  EXPECT_TRUE(pumpUntil([&] { return CTransferThread::CountRunning() == 0; }));
  EXPECT_THAT(unanswered(), IsEmpty());
  EXPECT_TRUE(server.has("here.htm"));
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, PanesStayAsTheyAreWhenOtherWindowsComeAndGo) {
  const FtpServer server;
  open(server);
  const auto width = [&] {
    CRect pane;
    local_->GetWindowRect(&pane);
    return pane.Width();
  };
  CRect client;
  frame_->GetClientRect(&client);
  const int before = width();
  // The size stays the same each time. A width that is worked out again from its own rounded share
  // would creep by a pixel or so with each message.
  for (int i = 0; i < 5; ++i)
    frame_->SendMessage(WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.Width(), client.Height()));
  EXPECT_EQ(width(), before);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, BothPanesAreThereAgainWhenItGrows) {
  const FtpServer server;
  open(server);
  // First so narrow that hardly any room is left for two panes, then wide again. The panes must
  // share the new width about equally, rather than one keeping the little it had.
  for (const int width : {150, 640})
    frame_->SetWindowPos(nullptr, 0, 0, width, 300, SWP_NOMOVE | SWP_NOZORDER);
  CRect local, remote;
  local_->GetWindowRect(local);
  remote_->GetWindowRect(remote);
  EXPECT_NEAR(local.Width(), remote.Width(), 30);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, ChangesFilesOnTheServer) {
  const FtpServer server;
  for (const char* name : {"a", "b", "docs/c"}) server.write(name, name);
  open(server);
  CFtpList& list = remote_->GetList();
  const auto select = [&](const char* name) {
    // Index -1 addresses all rows, so the former selection is cleared before one row is selected.
    list.SetItemState(-1, 0, LVIS_SELECTED);
    list.SetItemState(list.FindFile(name), LVIS_SELECTED, LVIS_SELECTED);
  };
  select("a");
  answerBox("Are you sure you want to delete this item?");
  list.Delete();
  EXPECT_FALSE(server.has("a"));
  // Goes into a folder first, so that the new folder must be made there and not at the top.
  list.Fill("/docs");
  EXPECT_EQ(list.GetItemCount(), 2) << "the way up, and one file";
  list.NewFolder();
  pump();
  type("notes\r");
  pump();
  // The return only ends the editing; the test waits until the server really has the folder.
  EXPECT_TRUE(pumpUntil([&] { return server.has("docs/notes"); }));
  list.MoveUp();
  EXPECT_EQ(list.GetFolder(), "/");
  main_->DestroyWindow();
}

class WebSpaceServers : public WebSpaceWindow,
                        public testing::WithParamInterface<FtpServer::Kind> {};
INSTANTIATE_TEST_SUITE_P(Real, WebSpaceServers,
                         testing::Values(FtpServer::vsftpd, FtpServer::pureftpd));

TEST_P(WebSpaceServers, RenameFilesAndReplaceNone) {
  const FtpServer server(GetParam());
  server.write("Index.HTM", "page");
  open(server);
  CFtpList& list = remote_->GetList();
  // Works as a person would: selects the one row, opens its edit field and types the new name with
  // a return.
  const auto rename = [&](const char* from, const std::string& to) {
    list.SetItemState(-1, 0, LVIS_SELECTED);
    list.SetItemState(list.FindFile(from), LVIS_SELECTED, LVIS_SELECTED);
    list.Rename();
    pump();
    type(to + "\r");
    pump();
  };
  // Only the letter case changes. That must not be taken for a name that is in use already.
  rename("Index.HTM", "index.htm");
  EXPECT_TRUE(pumpUntil([&] { return server.has("index.htm"); }));
  // A leading hyphen, a blank and an apostrophe must reach the server as parts of the name.
  rename("index.htm", "-my page's 1.htm");
  EXPECT_TRUE(pumpUntil([&] { return server.has("-my page's 1.htm"); }));
  // Put there since the list was read.
  server.write("new.htm", "of somebody else");
  // The list doesn't know new.htm, so only the server's state at the moment of renaming can show
  // that the name is taken. Both files must keep their contents.
  answerBox("-my page's 1.htm could not be renamed.");
  rename("-my page's 1.htm", "new.htm");
  EXPECT_EQ(server.read("new.htm"), "of somebody else");
  EXPECT_EQ(server.read("-my page's 1.htm"), "page");
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, EnterOpensWhatIsSelected) {
  const FtpServer server;
  server.write("docs/c", "c");
  write("C:\\Web\\img\\logo.gif", "gif");
  open(server);
  local_->ShowFolder("C:\\Web");
  // The return key goes to the window with the focus, hence SetFocus and a focused row. The folder
  // counts as entered once its own name has gone from the list, which works because neither folder
  // contains an item of that name.
  const auto enter = [](sitedrop::CFileListCtrl& list, const char* name) {
    list.SetFocus();
    list.SetItemState(list.FindFile(name), LVIS_SELECTED | LVIS_FOCUSED,
                      LVIS_SELECTED | LVIS_FOCUSED);
    platform::test::pressKey(VK_RETURN);
    pumpUntil([&] { return list.FindFile(name) < 0; });
  };
  enter(remote_->GetList(), "docs");
  EXPECT_EQ(remote_->GetList().GetFolder(), "/docs/");
  enter(local_->GetList(), "img");
  EXPECT_EQ(local_->GetList().GetFolder(), "C:\\Web\\img\\");
  remote_->GetList().SetFocus();
  // Row 0 is the way up, so row 1 is the file c. Return on a remote file copies it to the folder
  // that the local pane shows.
  remote_->GetList().SetItemState(1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(pumpUntil([&] { return local_->GetList().FindFile("c") >= 0; }));
  main_->DestroyWindow();
}

// All that lies there can be published at once.
TEST_F(WebSpaceWindow, HasAFolderApartFromThePersonsFilesUntilOneIsChosen) {
  const FtpServer server;
  write("C:\\Garden\\pictures\\rose.jpg", "jpg");
  open(server);
  CString folder = local_->GetList().GetFolder();
  // The name has 18 characters, and with a backslash on either side 20.
  EXPECT_EQ(folder.Right(20), "\\Quorvanta WebSpace\\") << folder;
  local_->ShowFolder("C:\\Garden");
  CLocalFileList& list = local_->GetList();
  list.SetFocus();
  list.SetItemState(list.FindFile("pictures"), LVIS_SELECTED | LVIS_FOCUSED,
                    LVIS_SELECTED | LVIS_FOCUSED);
  platform::test::pressKey(VK_RETURN);
  ASSERT_TRUE(pumpUntil([&] { return list.FindFile("rose.jpg") >= 0; }));
  // The window is closed and opened again to show that the folder survives it, including the step
  // into pictures that was made with the keyboard.
  main_->DestroyWindow();
  open(server);
  EXPECT_EQ(local_->GetList().GetFolder(), "C:\\Garden\\pictures\\");
  main_->DestroyWindow();
}

TEST_F(WebSpace, KeepsThePagesOfEachPersonApart) {
  const CString common = "C:\\My Documents\\Quorvanta WebSpace";
  const auto add = [](const char* name) {
    CProfile profile;
    profile.SetName(name);
    profile.Save(name);
  };
  const auto folderOf = [](const char* name) {
    CProfile::SetDefault(name);
    return getSiteFolder();
  };
  // Ann has only looked around where Ben's pages lay when all had that folder.
  add("ben");
  write(common + "\\index.htm", "Ben's pages");
  CFtp ben;
  ben.Load("ben");
  // An entry for an unfinished transfer is the sign that Ben has really worked with the common
  // folder; the folder stays his because of it.
  basekit::noteValue(HKEY_LOCAL_MACHINE, ben.GetTransferKey() + "\\Unfinished\\ben@ftp", "x",
                     CString());
  // Ann's is the default profile at this point, so this notes the common folder for her. As she
  // has merely looked there, it doesn't count as her choice, and she gets a folder with her name.
  keepSiteFolder(common + "\\");
  EXPECT_EQ(folderOf("ann"), common + " - ann");
  EXPECT_EQ(folderOf("ben"), common);

  CProfile().Delete("ben");
  // The common folder still belongs to Ben while his profile is gone, so a new person doesn't
  // inherit his pages.
  add("cleo");
  EXPECT_EQ(folderOf("cleo"), common + " - cleo");
  add("ben");
  EXPECT_EQ(folderOf("ben"), common) << "he is back";

  // Renames the profile by its registry key, underneath the program. The folder must go with the
  // renamed profile, and a newcomer called ben must not be taken for its owner.
  CRegistry profiles;
  ASSERT_TRUE(basekit::openKey(profiles, HKEY_LOCAL_MACHINE, CProfile::m_sRegistryKey + "\\ben"));
  ASSERT_TRUE(profiles.RenameRegistryKey(CProfile::m_sRegistryKey + "\\benjamin"));
  add("ben");
  EXPECT_EQ(folderOf("benjamin"), common);
  EXPECT_EQ(folderOf("ben"), common + " - ben") << "somebody else of that name";

  for (const char* name : {"ann", "cleo"}) {  // who want it so
    folderOf(name);
    // By now each of them has a folder, so the same call counts as a wish and is followed
    // literally, down to the backslash at the end.
    keepSiteFolder(common + "\\");
    EXPECT_EQ(folderOf(name), common + "\\");
  }
}

TEST_F(WebSpaceWindow, GoesWithThePersonWhoseFilesItShows) {
  const FtpServer server;
  open(server);
  // The handle is kept because the pane's object is gone after the change of profile, and only the
  // handle can still be asked about.
  const HWND pane = remote_->m_hWnd;
  static_cast<CFTPBaseDoc*>(document_)->LoadNewProfile("ben");
  EXPECT_FALSE(IsWindow(pane));
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, AnEmptyFolderSaysSo) {
  // Smooth letters have half-tones at their edges. Painted twice without erasing in between, these
  // grow darker, which is what the comparison below can detect.
  platform::smoothText(true);
  const FtpServer server;
  open(server);
  savePicture(*main_, "webspace-empty");
  const HWND list = local_->GetList();
  EXPECT_TRUE(showsSomething(list, {20, 45, 200, 30}));
  const QImage before = screenshot(list);
  constexpr RECT firstRow{0, 20, 100, 30};
  // FALSE leaves the background alone, so the list itself must clear what lies under its text
  // before it paints again.
  InvalidateRect(list, &firstRow, FALSE);
  pump();
  EXPECT_TRUE(screenshot(list) == before) << "letters that are painted twice grow bolder";
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, OffersTheDesktopThatThePersonSees) {
  // Set before the window opens, so that the list of places is filled with the host's own folders.
  platform::setHostVariable("QUORVANTA_HOST_PLACES", "1");
  const std::filesystem::path desktop = std::filesystem::path(getenv("HOME")) / "Desktop";
  std::filesystem::create_directories(desktop / "Garden");
  const FtpServer server;
  open(server, "secret", FALSE);
  auto& places = dynamic_cast<CComboBoxEx&>(*local_->GetDlgItem(IDC_DRIVES));
  places.SetCurSel(0);
  // SetCurSel sends no notification, so the one that a person's choice would cause is sent by
  // hand.
  local_->SendMessage(WM_COMMAND, MAKEWPARAM(IDC_DRIVES, CBN_SELENDOK), places.m_hWnd.number());
  EXPECT_GE(local_->GetList().FindFile("Garden"), 0) << local_->GetList().GetFolder();
  main_->DestroyWindow();
}

// As when the settings disable it, whatever it is waiting for.
TEST_F(WebSpaceWindow, MayCloseWhileItWaitsForItsServer) {
  const FtpServer server;
  server.write("docs/c", "c");
  open(server);
  // A timer procedure is a plain function pointer, so its lambda can't capture anything; what it
  // needs is static.
  static std::function<void()> close;
  static bool mayStop;
  mayStop = false;
  const auto& tools = dynamic_cast<CToolBar&>(
      *frame_->GetDlgItem(AFX_IDW_REBAR)->GetDescendantWindow(CChildFrame::toolBarBand));
  close = [&] {
    // Read at the moment the timer strikes, while the pane waits, and before closing destroys the
    // toolbar.
    mayStop = tools.GetToolBarCtrl().IsButtonEnabled(ID_STOP);
    document_->GetDocTemplate()->CloseAllDocuments(FALSE);
  };
  // The timer is delivered when messages are dispatched, and so can strike inside the pane's wait
  // for the server. It is stopped first, so that it doesn't strike again while the documents
  // close.
  SetTimer(HWND(), 0, 1, [](HWND, UINT, UINT_PTR timer, DWORD) {
    KillTimer(HWND(), timer);
    close();
  });
  CComboBoxEx& folders = dynamic_cast<CComboBoxEx&>(*remote_->GetDlgItem(IDC_DRIVES));
  folders.SetCurSel(0);
  const HWND pane = remote_->m_hWnd;
  // One folder change may be over before the timer strikes, so the choice is repeated until the
  // window has been closed from within.
  while (IsWindow(pane))
    SendMessage(pane, WM_COMMAND, MAKEWPARAM(IDC_DRIVES, CBN_SELENDOK), folders.m_hWnd.number());
  EXPECT_FALSE(IsWindow(pane));
  EXPECT_TRUE(mayStop) << "the button works while it waits";
  main_->DestroyWindow();
}

// The provider has changed the password, and the profile knows it already.
TEST_F(WebSpaceWindow, TriesTheProfilesPasswordWhenTheSavedOneIsRefused) {
  const FtpServer server;
  CProfile profile(profileName);
  profile.SetSTR(CProfile::FtpServer, server.address().c_str());
  profile.SetSTR(CProfile::PW4, "secret", TRUE);
  profile.Save(profileName);
  // The settings still hold the old password, which the server refuses; open() nevertheless waits
  // for a connection, which can only come from the password in the profile.
  open(server, "old");
  CFtp settings;
  settings.Load(profileName);
  // The password that worked has replaced the old one in the settings, so the next start needs no
  // second attempt.
  EXPECT_EQ(settings.GetPassword(), "secret");
  CProfile kept(profileName);
  // The test didn't put a user name into the profile, so this one was noted when the connection
  // succeeded.
  EXPECT_EQ(kept.GetSTR(CProfile::FtpUserName), "ann");
  EXPECT_EQ(kept.GetSTR(CProfile::FtpServer), server.address().c_str());
  main_->DestroyWindow();
}

// Neither the settings nor the profile know the password; the person does.
TEST_F(WebSpaceWindow, AsksForTheLoginWhenItIsChosenInTheSiteManager) {
  const FtpServer server;
  // The answer is prepared before the command is sent, because the command doesn't return until
  // the dialog has closed.
  const auto choose = [&] {
    answer(IDD_SITE_MANAGER, [](HWND dialog) {
      auto& tree = dynamic_cast<FtpProfileTree&>(
          *CWnd::FromHandlePermanent(GetDlgItem(dialog, IDC_SITE_TREE)));
      tree.SelectItem(tree.FindSite("My Quorvanta WebSpace"));
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    frame_->SendMessage(WM_COMMAND, ID_SITES);
  };
  open(server, "old", FALSE);
  EXPECT_FALSE(remote_->IsConnected());
  // The first dialog offers to create a web space; its button for another login leads on to the
  // second, where the password is typed.
  answer(IDD_CREATE_WEBSPACE, IDC_OTHER_LOGIN);
  answer(IDD_LOGIN, [](HWND dialog) {
    SetDlgItemText(dialog, IDC_LOGIN_PASSWORD, "secret");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  choose();
  ASSERT_TRUE(remote_->IsConnected());
  EXPECT_EQ(getWebSpaceSite().password, "secret");
  EXPECT_EQ(CProfile(profileName).GetSTR(CProfile::FtpUserName), "ann");
  EXPECT_THAT(CProfile(profileName).GetSTR(CProfile::Webspace).GetString(),
              testing::EndsWith("/~ann"));

  // The object is compared and not just its values: choosing the same site again must keep the
  // connection and not build a new one.
  const CFtpSite* const site = remote_->GetList().GetSite();
  choose();
  EXPECT_EQ(remote_->GetList().GetSite(), site) << "it is connected already";
  auto& folders = dynamic_cast<CComboBoxEx&>(*remote_->GetDlgItem(IDC_DRIVES));
  EXPECT_EQ(folders.GetCount(), 1);
  CString page;
  folders.GetLBText(0, page);
  EXPECT_THAT(page.GetString(), testing::EndsWith("/~ann")) << "where others see it";
  main_->DestroyWindow();
}

// The person may have his web space with another provider than his mail.
TEST_F(WebSpace, TellsAPasswordOnlyToTheServerThatItIsFor) {
  const struct {
    // given is the server in the profile and chosen the one in the settings, where an empty text
    // means no other choice. sent is the password that may go out, empty for none: the web space's
    // own, or else that of the mail if both servers belong together.
    const char *given, *chosen, *ownPassword, *mailServer, *sent;
  } cases[] = {{"ftp.home.isp.example", "", "web", "mail.isp.example", "web"},
               {"ftp.home.isp.example", "", "", "mail.isp.example", "mail"},
               {"FTP.isp.example", "ftp.isp.example", "", "mail.isp.example", "mail"},
               {"10.0.0.1:2121", "", "", "10.0.0.1", "mail"},
               {"ftp.home.isp.example", "ftp.other.example", "web", "mail.isp.example", ""},
               {"ftp.home.isp.example", "ftp.other.example", "", "mail.isp.example", ""},
               {"ftp.other.example", "", "", "mail.isp.example", ""},
               {"ftp.evilisp.example", "", "", "mail.isp.example", ""},
               {"ftp.home.isp.example", "", "", "pop.other.example", ""},
               {provider::webSpaceHost, "", "", "pop.other.example", ""}};
  // Letter case and the port don't matter in the comparison. Nothing goes to a chosen server that
  // differs from the given one, not even the web space's own password. "ftp.evilisp.example" ends
  // in the letters of the domain but isn't within it, so whole parts between dots must be
  // compared.
  for (const auto& [given, chosen, ownPassword, mailServer, sent] : cases) {
    CProfile profile(profileName);
    profile.SetSTR(CProfile::Domain, "isp.example");
    profile.SetSTR(CProfile::InServer, mailServer);
    profile.SetSTR(CProfile::PrimEmailID, "ann");
    profile.SetSTR(CProfile::PW2, "mail", TRUE);
    profile.SetSTR(CProfile::FtpServer, given);
    profile.SetSTR(CProfile::FtpUserName, "ann");
    profile.SetSTR(CProfile::PW4, ownPassword, TRUE);
    profile.Save(profileName);
    CFtp settings;
    settings.Load(profileName);
    settings.SetFTPServer(chosen);
    // With no password in the settings, getWebSpaceSite has to decide which one of the profile may
    // be used.
    settings.SetPassword("");
    settings.Save(profileName);
    EXPECT_STREQ(getWebSpaceSite().password, sent) << given << " " << chosen;
  }
}

TEST_F(WebSpaceWindow, KeepsWhatIsSelectedWhenAFolderIsReadAnew) {
  const FtpServer server;
  // Three digits each, so the order by name is the order by number, and "200" later comes in at
  // the very end.
  for (int i = 100; i < 200; ++i) server.write(std::to_string(i), "x");
  open(server);
  CFtpList& list = remote_->GetList();
  for (const char* name : {"150", "152"})
    list.SetItemState(list.FindFile(name), LVIS_SELECTED, LVIS_SELECTED);
  // Scrolls down to the last of the 100 rows, so that a list that jumps back to its top when it is
  // read anew would be noticed.
  list.EnsureVisible(99, FALSE);
  const int top = list.GetTopIndex();
  server.write("200", "x");
  list.Refresh();
  EXPECT_EQ(list.GetItemCount(), 101);
  EXPECT_EQ(list.GetSelected().GetSize(), 2);
  EXPECT_EQ(list.GetTopIndex(), top);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, StaysWithItsSiteWhenAnotherDoesntAnswer) {
  const FtpServer server;
  server.write("news.htm", "news");
  open(server);
  FtpSiteValues gone = remote_->GetList().GetSite()->m_values;
  // Nothing is expected to listen on port 1 of this computer, so the attempt is refused quickly
  // instead of running into a time limit.
  gone.server = "127.0.0.1:1";
  answerBox("could not be established");
  EXPECT_EQ(remote_->ConnectToSite(gone), CFtpSite::notConnected);
  EXPECT_GE(remote_->GetList().FindFile("news.htm"), 0);
  // The rows alone could be left over; reading them anew proves that the former connection still
  // works.
  remote_->GetList().Refresh();
  EXPECT_GE(remote_->GetList().FindFile("news.htm"), 0);
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, ClosesWhatWasFoundWithItsSite) {
  const FtpServer server, other;
  server.write("webdocs/img/rose.gif", "gif");
  other.write("docs/img/rose.gif", "gif");
  open(server);
  remote_->SendMessage(WM_COMMAND, ID_FIND);
  const HWND find = GetActiveWindow();
  ASSERT_NE(find, main_->m_hWnd);
  SetDlgItemText(find, IDC_FIND_NAME, "rose");
  SendMessage(find, WM_COMMAND, IDOK, 0);
  savePicture(find, "webspace-found");
  auto& found = dynamic_cast<CListCtrl&>(*CWnd::FromHandlePermanent(GetDlgItem(find, IDC_FOUND)));
  // The file lies in webdocs on the server, but that part is left out of the path shown.
  EXPECT_EQ(found.GetItemText(0, 3), "/img/rose.gif") << "as others see it";
  FtpSiteValues values = remote_->GetList().GetSite()->m_values;
  values.server = other.address().c_str();
  // This site begins below its root, which decides where its list offers a way up.
  values.startFolder = "/docs";
  EXPECT_EQ(remote_->ConnectToSite(values), CFtpSite::connected);
  // The files found belong to the former site and can't be used with the new one, so the window
  // goes with it.
  EXPECT_FALSE(IsWindow(find));
  EXPECT_EQ(remote_->GetList().GetItemText(0, 0), "img") << "no way up from where it begins";
  remote_->GetList().Fill("/docs/img");
  EXPECT_EQ(remote_->GetList().GetItemText(0, 0), "..");
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, CopiesWhatIsDraggedAcross) {
  const FtpServer server;
  server.write("docs/c", "c");
  write("C:\\Web\\index.htm", "<html>");
  open(server);
  local_->ShowFolder("C:\\Web");
  // Ten pixels into the label lies on the text itself even for a short name. The mouse works in
  // screen coordinates, hence the conversion.
  const auto placeOf = [](const sitedrop::CFileListCtrl& list, const char* name) {
    CRect area;
    list.GetItemRect(list.FindFile(name), &area, LVIR_LABEL);
    list.ClientToScreen(&area);
    return POINT{area.left + 10, area.CenterPoint().y};
  };
  pump();
  drag(placeOf(local_->GetList(), "index.htm"), placeOf(remote_->GetList(), "docs"));
  EXPECT_TRUE(pumpUntil([&] { return server.read("docs/index.htm") == "<html>"; }));
  EXPECT_TRUE(pumpUntil([&] { return CTransferThread::CountRunning() == 0; }));
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, ReturnsToTheButtonAfterItsDialog) {
  const FtpServer server;
  write("C:\\Web\\index.htm", "x");
  open(server);
  local_->ShowFolder("C:\\Web");
  local_->GetList().SelectAll();
  // Enables the upload button now that a file is selected; a disabled button couldn't take the
  // focus.
  AfxGetThread()->OnIdle(0);
  for (const int id : {IDC_UPLOAD, IDC_SYNCHRONIZE}) {
    local_->GetDlgItem(id)->SetFocus();
    platform::test::answer(IDD_SYNCHRONIZE, IDCANCEL);
    // The dialog is opened by the command, not by pressing the button, so the focus must return to
    // whichever control had it before.
    frame_->SendMessage(WM_COMMAND, ID_SYNCHRONIZE);
    EXPECT_EQ(GetFocus(), local_->GetDlgItem(id)->m_hWnd);
  }
  main_->DestroyWindow();
}

TEST_F(WebSpaceWindow, OffersWhatCanBeDoneWithFiles) {
  const FtpServer server;
  for (const char* name : {"a", "b"}) {
    server.write(name, name);
    write(CString("C:\\Web\\") + name, name);
  }
  open(server);
  local_->ShowFolder("C:\\Web");
  // The choice is prepared first because the menu holds up the call until it closes. The position
  // (-1, -1) is what Windows sends when the menu is opened with the keyboard.
  const auto choose = [](CWnd& list, const char* item) {
    chooseFromMenu(item);
    list.SendMessage(WM_CONTEXTMENU, list.m_hWnd.number(), MAKELPARAM(-1, -1));
  };
  choose(local_->GetList(), "Select All");
  EXPECT_EQ(local_->GetList().GetSelected().GetSize(), 2);
  choose(remote_->GetList(), "Select All");
  answerBox("Are you sure you want to delete these 2 items?");
  choose(remote_->GetList(), "Delete");
  EXPECT_FALSE(server.has("a") || server.has("b"));
  main_->DestroyWindow();
}

class VioletWebSpaceWindow : public WebSpaceWindow {
 protected:
  VioletWebSpaceWindow() : WebSpaceWindow("SK002.DLL") {}
};

TEST_F(VioletWebSpaceWindow, HasRoomForItsTexts) {
  const FtpServer server;
  server.write("news.htm", "news");
  open(server);
  savePicture(*main_, "webspace-SK002");
  EXPECT_THAT(layoutFaults(*local_), IsEmpty());
  EXPECT_THAT(layoutFaults(*remote_), IsEmpty());
  main_->DestroyWindow();
}

TEST_F(WebSpace, ChangesFoundFilesWhereTheyLie) {
  write("C:\\Web\\a\\one.txt", "1");
  write("C:\\Web\\b\\one.txt", "2");
  auto* const owner = new CFrameWnd;  // both free themselves
  owner->Create(nullptr, "Owner");
  auto* const find = new CLocalFindDlg("C:\\Web\\", owner);
  ASSERT_TRUE(find->Create());
  find->SetDlgItemText(IDC_FIND_NAME, "one");
  find->SendMessage(WM_COMMAND, IDOK);
  auto& list = dynamic_cast<CLocalFoundList&>(*find->GetDlgItem(IDC_FOUND));
  ASSERT_EQ(list.GetItemCount(), 2);
  // The order in which the two files are found isn't fixed, so the test looks up which row belongs
  // to folder a.
  const bool isFirst = list.GetFile(0)->m_strPath.Find("\\a\\") > 0;
  list.SetItemState(isFirst ? 0 : 1, LVIS_SELECTED, LVIS_SELECTED);
  list.Rename();
  pump();
  type("two.txt\r");
  // Both files have the same name, so it is their folder that shows whether the right one was
  // renamed.
  EXPECT_TRUE(pumpUntil([] { return read("C:\\Web\\a\\two.txt") == "1"; }));
  savePicture(*find, "found");
  // The rows now lie in two different folders, and one carries its new name; deleting must find
  // both where they are.
  list.SelectAll();
  answer("Confirm File Operation", IDYES);
  list.Delete();
  EXPECT_EQ(list.GetItemCount(), 0);
  EXPECT_EQ(read("C:\\Web\\b\\one.txt"), "(none)");
  find->SendMessage(WM_CLOSE);
  owner->DestroyWindow();
}

TEST_F(WebSpace, KeepsSitesInFolders) {
  SiteFolder top{topSiteFolder, {}, {}};
  FtpSiteValues site;
  site.name = "Archive";
  site.server = "ftp.test";
  // Written as it is, the second line would look like an entry of its own in the file. The line
  // break must come back as a blank and the rest unchanged.
  site.description = "two\r\nlines=PASSWORD";
  site.userName = "ann";
  site.password = "secret";
  site.anonymous = FALSE;
  top.folders.push_back({"Work", {site}, {{"Work", {site}, {}}}});
  const CString path = GetSiteFilePath();
  ASSERT_TRUE(WriteSiteFile(path, top));
  // The file is read as plain text: the password must not be legible there, though loading
  // restores it.
  EXPECT_LT(readFileContent(path).Find("secret"), 0);
  SiteFolder loaded;
  ASSERT_TRUE(ReadSiteFile(path, loaded));
  ASSERT_EQ(loaded.folders.size(), 1u);
  ASSERT_EQ(loaded.folders[0].folders.size(), 1u) << "a folder with its parent's name";
  const FtpSiteValues& read = loaded.folders[0].folders[0].sites.at(0);
  EXPECT_EQ(read.description, "two lines=PASSWORD");
  EXPECT_EQ(read.password, "secret");
  EXPECT_FALSE(read.anonymous);
}

TEST_F(WebSpace, ManagesSites) {
  std::vector<std::string> faults;
  answer(IDD_SITE_MANAGER, [&](HWND dialog) {
    // The keys go to the name field, which has the focus after a new site is made. They pass
    // through the message queue, so the test waits until the field shows the whole name.
    const auto typeName = [dialog](const char* name) {
      type(name);
      pumpUntil([&] {
        char text[64] = "";
        GetDlgItemText(dialog, IDC_SITE_NAME, text, sizeof text);
        return std::string(text) == name;
      });
    };
    SendMessage(dialog, WM_COMMAND, IDC_NEW_SITE, 0);
    typeName("Mine");
    // The blanks around the address must be gone in the saved file.
    SetDlgItemText(dialog, IDC_SITE_ADDRESS, " ftp.mine.test ");
    SendMessage(dialog, WM_COMMAND, IDC_NEW_SITE, 0);
    typeName("Mine");
    savePicture(dialog, "sites");
    faults = layoutFaults(dialog);
    answerBox("An FTP Site already exists with this name");
    answerBox("Please enter the FTP site address");
    // The second site has the name of the first, so this OK is refused. Renamed to Archive it is
    // refused again, for its missing address, and both times the dialog stays open.
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    SetDlgItemText(dialog, IDC_SITE_NAME, "Archive");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    SetDlgItemText(dialog, IDC_SITE_ADDRESS, "ftp.other.test");
    // Not a guest for the moment, so that a password can be entered; it must be dropped when the
    // box is ticked again.
    click(GetDlgItem(dialog, IDC_SITE_ANONYMOUS));
    pump();
    SetDlgItemText(dialog, IDC_SITE_PASSWORD, "secret");
    click(GetDlgItem(dialog, IDC_SITE_ANONYMOUS));  // a guest after all
    pump();
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  CSiteManagerDlg manager("", nullptr);
  ASSERT_EQ(manager.DoModal(), IDOK);
  EXPECT_THAT(faults, IsEmpty());
  EXPECT_EQ(manager.GetSite().server, "ftp.other.test");
  EXPECT_EQ(manager.GetSite().password, "") << "guests have none";
  SiteFolder top;
  ASSERT_TRUE(ReadSiteFile(GetSiteFilePath(), top));
  ASSERT_EQ(top.sites.size(), 2u);
  // Archive was made after Mine but is stored before it, by name.
  EXPECT_EQ(top.sites[0].server, "ftp.other.test") << "they are in order";
  EXPECT_EQ(top.sites[1].server, "ftp.mine.test");
}

TEST_F(WebSpace, AsksBeforeSitesAreDeleted) {
  FtpSiteValues site;
  site.name = "Archive";
  site.server = "ftp.test";
  ASSERT_TRUE(WriteSiteFile(GetSiteFilePath(), {topSiteFolder, {site}, {{"Work", {site}, {}}}}));
  answer(IDD_SITE_MANAGER, [](HWND dialog) {
    auto& tree = dynamic_cast<FtpProfileTree&>(
        *CWnd::FromHandlePermanent(GetDlgItem(dialog, IDC_SITE_TREE)));
    // Folders stand before sites, so the first child of the root is Work and the next one the site
    // Archive.
    const HTREEITEM folder = tree.GetChildItem(tree.GetRootItem());
    tree.SelectItem(folder);
    tree.SetFocus();
    answer(IDD_MESSAGE_BOX, [](HWND box) {
      savePicture(box, "sites-delete-folder");
      // The second button, which declines; the folder must still be there afterwards.
      SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON + 1, 0);
    });
    pressKey(VK_DELETE);
    pump();
    EXPECT_EQ(tree.GetItemText(folder), "Work");
    tree.SelectItem(tree.GetNextSiblingItem(folder));
    answerBox("Are you sure you want to delete this item?");
    SendMessage(dialog, WM_COMMAND, IDC_DELETE_SITE, 0);
    // Cancelling doesn't bring the site back: the file read below lacks it. The site of the same
    // name inside Work must remain.
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  CSiteManagerDlg("", nullptr).DoModal();
  EXPECT_THAT(unanswered(), IsEmpty());
  SiteFolder top;
  ASSERT_TRUE(ReadSiteFile(GetSiteFilePath(), top));
  EXPECT_TRUE(top.sites.empty());
  ASSERT_EQ(top.folders.size(), 1u);
  EXPECT_EQ(top.folders[0].sites.size(), 1u);
}

TEST_F(WebSpace, SaysWhenSitesCantBeSavedAndKeepsThem) {
  const CString path = GetSiteFilePath();
  // No file can be written where a folder has the name, so saving fails until the folder is
  // removed below.
  CreateDirectoryPath(path);  // a folder in the file's place
  answer(IDD_SITE_MANAGER, [](HWND dialog) {
    SendMessage(dialog, WM_COMMAND, IDC_NEW_SITE, 0);
    SetDlgItemText(dialog, IDC_SITE_ADDRESS, "ftp.mine.test");
    answerBox("could not be saved");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    ASSERT_TRUE(IsWindow(dialog));
    // The second button declines to lose the changes, so cancelling is called off and the typed
    // address must still be there.
    answerBox("lose the changes?", 1);
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    char address[50] = "";
    GetDlgItemText(dialog, IDC_SITE_ADDRESS, address, sizeof address);
    EXPECT_STREQ(address, "ftp.mine.test");
    // With the obstacle gone, the same OK succeeds without anything being typed again.
    RemoveDirectory(GetSiteFilePath());
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(CSiteManagerDlg("", nullptr).DoModal(), IDOK);
  SiteFolder top;
  ASSERT_TRUE(ReadSiteFile(path, top));
  EXPECT_EQ(top.sites.at(0).server, "ftp.mine.test");
}

TEST_F(WebSpace, NeverWritesOverSitesThatItCouldNotRead) {
  FtpSiteValues site;
  site.name = "Archive";
  site.server = "ftp.test";
  const SiteFolder own{topSiteFolder, {site}, {}};
  ASSERT_TRUE(WriteSiteFile(GetSiteFilePath(), own));
  answerBox("can't be read at the moment");
  answer(IDD_SITE_MANAGER, [](HWND dialog) {
    SendMessage(dialog, WM_COMMAND, IDC_NEW_SITE, 0);
    SetDlgItemText(dialog, IDC_SITE_ADDRESS, "ftp.mine.test");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  {
    // Plays another program that has the file open for itself alone. It must be closed at the end
    // of this block, or the test couldn't read the file either.
    const CFile other(GetSiteFilePath(), CFile::modeReadWrite | CFile::shareExclusive);
    EXPECT_EQ(CSiteManagerDlg("", nullptr).DoModal(), IDOK);
  }
  SiteFolder kept;
  ASSERT_TRUE(ReadSiteFile(GetSiteFilePath(), kept));
  // The new site isn't in the file, although the dialog ended with OK: saving would have replaced
  // sites that the manager had not seen.
  EXPECT_EQ(kept, own);
}

TEST_F(WebSpace, MovesSitesByDragging) {
  FtpSiteValues site;
  site.name = "Archive";
  site.server = "ftp.test";
  ASSERT_TRUE(WriteSiteFile(GetSiteFilePath(),
                            {topSiteFolder, {site}, {{"Old", {}, {}}, {"Work", {}, {}}}}));
  answer(IDD_SITE_MANAGER, [](HWND dialog) {
    const auto& tree = dynamic_cast<const FtpProfileTree&>(
        *CWnd::FromHandlePermanent(GetDlgItem(dialog, IDC_SITE_TREE)));
    const auto placeOf = [&](const char* name) {
      HTREEITEM item = tree.GetChildItem(tree.GetRootItem());
      while (item && tree.GetItemText(item) != name) item = tree.GetNextSiblingItem(item);
      // TVM_GETITEMRECT expects the item's handle at the start of the rectangle that it then
      // fills, so the handle is passed as its left edge. TRUE asks for the text alone.
      CRect area(static_cast<int>(item.number()), 0, 0, 0);
      EXPECT_TRUE(tree.SendMessage(TVM_GETITEMRECT, TRUE, reinterpret_cast<LPARAM>(&area))) << name;
      tree.ClientToScreen(&area);
      return POINT(area.CenterPoint());
    };
    // Places are worked out anew for each drag, as the rows shift after the first. The result is
    // Old with Work in it, and Archive in Work, so a folder must take its contents along.
    drag(placeOf("Archive"), placeOf("Work"));
    drag(placeOf("Work"), placeOf("Old"));
    savePicture(dialog, "sites-dragged");
    // The moves are kept although the dialog is cancelled; the file read below has them.
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  CSiteManagerDlg("", nullptr).DoModal();
  SiteFolder top;
  ASSERT_TRUE(ReadSiteFile(GetSiteFilePath(), top));
  ASSERT_EQ(top.folders.size(), 1u);
  ASSERT_EQ(top.folders[0].folders.size(), 1u);
  ASSERT_EQ(top.folders[0].folders[0].sites.size(), 1u);
  EXPECT_EQ(top.folders[0].folders[0].sites[0].server, "ftp.test");
}

class WebSpaceDialogs : public WebSpace, public testing::WithParamInterface<const char*> {
 protected:
  WebSpaceDialogs() : WebSpace(GetParam()) {}
  static void check(HWND window, const std::string& name) {
    // The first five letters of the theme's file name keep the pictures of the two looks apart.
    savePicture(window, name + "-" + std::string(GetParam(), 5));
    EXPECT_THAT(layoutFaults(window), IsEmpty()) << name;
  }
  // Must be called before DoModal, which doesn't return while the dialog is open. The prepared
  // answer checks the dialog and then closes it, so the test can go on.
  static void look(int number, const char* name) {
    answer(number, [name](HWND dialog) {
      check(dialog, name);
      SendMessage(dialog, WM_CLOSE, 0, 0);
    });
  }
};
INSTANTIATE_TEST_SUITE_P(Themes, WebSpaceDialogs, testing::Values("SK001.DLL", "SK002.DLL"));

TEST_P(WebSpaceDialogs, HaveRoomForTheirTexts) {
  const FtpServer server;
  server.write("docs/c", "c");
  const CString folder = "C:\\My Documents\\Web\\";
  look(IDD_SYNCHRONIZE, "synchronize");
  CSynchronizeDlg(folder, "/site/", nullptr).DoModal();
  look(IDD_LOGIN, "login");
  CFtpLogin("Site", "ann", "x", nullptr).DoModal();
  look(IDD_CREATE_WEBSPACE, "create_webspace");
  CCreateWebspaceDlg(nullptr).DoModal();
  look(IDD_SITE_MANAGER, "site_manager");
  CSiteManagerDlg("", nullptr).DoModal();
  look(IDD_OVERWRITE, "overwrite");
  CPromptOverwriteDlg("holiday-in-the-mountains.jpg already exists, do you want to overwrite it?",
                      "Warning")
      .DoModal();
  look(IDD_PROPERTIES, "properties");
  CFilePropertiesPage(CFileData("index.htm", FALSE, folder + "index.htm", 1234), TRUE, nullptr)
      .DoModal();
  look(IDD_REMOTE_FOLDER, "remote_folder");
  // This dialog shows folders of a site, so it needs the running server.
  CFtpSelectDir(valuesOf(server), IDS_MOVE_PROMPT, nullptr).DoModal();

  auto* const find = new CLocalFindDlg(folder, nullptr);  // frees itself
  ASSERT_TRUE(find->Create());
  find->ShowWindow(SW_SHOW);
  check(*find, "find");
  find->SendMessage(WM_CLOSE);
  // Lives on the stack, unlike the find window above, and so is destroyed by hand and not freed.
  CProgressDlg progress(CProgressDlg::download, "Test Site");
  ASSERT_TRUE(progress.Create());
  progress.ShowWindow(SW_SHOW);
  // Gives the bar a total and a file name to show, so the layout is checked with texts in place.
  progress.Start(1'000'000);
  progress.ShowFile("img/holiday.jpg", folder);
  check(progress, "progress");
  progress.DestroyWindow();
}

TEST(QuotaPage, TellsTheRoomOfAWebSpace) {
  const WebSpaceQuota quota =
      ParseQuotaPage("<b>Your disk  quota is: 6 megabytes</b> <p>TOTAL: 1.5 megabytes");
  EXPECT_EQ(quota.quota, 6);
  EXPECT_EQ(quota.usage, 1.5);
  // A page without the expected words gives 0.
  EXPECT_EQ(ParseQuotaPage("no page").quota, 0);
}
