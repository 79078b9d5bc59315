// The common dialogs, worked as a person does.
#include <filesystem>
#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/profile.h"
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Works the dialogs for files, fonts, colours, printers and folders through their controls and
// checks what the caller gets back. A test that opens a dialog first hands answer the title and a
// callback, because the modal call returns only when the dialog has been closed. The callback
// reads or fills the controls and sends IDOK or IDCANCEL, and the checks on the result follow
// after the call. The file tests share the folder C:\Letters, which the fixture fills with three
// files and an empty subfolder, and its helpers for typing a name and reading the list.
class FileDialog : public testing::Test {
 protected:
  FileDialog() {
    CreateDirectory("C:\\Letters", nullptr);
    CreateDirectory("C:\\Letters\\Old", nullptr);
    for (const char* name : {"a.txt", "b.txt", "c.htm"}) {
      CFile file(CString("C:\\Letters\\") + name, CFile::modeCreate | CFile::modeWrite);
      file.Write("x", 1);
    }
  }
  // Enters a name and presses OK in one step. The dialog stays open when the name is refused or is
  // that of a folder, so a callback may call this several times.
  static void type(HWND dialog, const char* name) {
    SetDlgItemText(dialog, edt1, name);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  }
  // The cast relies on the platform keeping a CListCtrl for this control; a handle wrapped as a
  // plain CWnd would not do.
  static CListCtrl& listOf(HWND dialog) {
    return *static_cast<CListCtrl*>(CWnd::FromHandle(GetDlgItem(dialog, lst1)));
  }
  // Gives the first column in the order of the rows, so a test can check the sorting together with
  // the filter.
  static std::vector<std::string> shownIn(HWND dialog) {
    std::vector<std::string> names;
    for (int i = 0; i < listOf(dialog).GetItemCount(); ++i)
      names.emplace_back(listOf(dialog).GetItemText(i, 0).view());
    return names;
  }
  // Pairs of a label and its pattern, closed by a double bar. The first pair counts at the start,
  // so the list shows the .txt files and leaves out c.htm.
  static constexpr const char* filter = "Text Files (*.txt)|*.txt|All Files (*.*)|*.*||";
};

TEST_F(FileDialog, OpensAFileThatMustExist) {
  CFileDialog open(TRUE, "txt", nullptr, OFN_FILEMUSTEXIST | OFN_HIDEREADONLY, filter);
  open.m_ofn.lpstrInitialDir = "C:\\Letters";
  answer("Open", [&](HWND dialog) {
    savePicture(dialog, "open");
    EXPECT_THAT(shownIn(dialog), testing::ElementsAre("Old", "a.txt", "b.txt"));
    // The message box comes up inside the next call of type, so its answer has to be ready before.
    answer("File not found", IDOK);
    type(dialog, "missing");
    // The name lacks its extension and has the wrong case, and yet must find b.txt; the path is
    // therefore compared without regard to case below.
    type(dialog, "B");
  });
  ASSERT_EQ(open.DoModal(), IDOK);
  EXPECT_EQ(open.GetPathName().CompareNoCase("C:\\Letters\\b.txt"), 0) << open.GetPathName();
  EXPECT_EQ(open.GetFolderPath(), "C:\\Letters");
}

TEST_F(FileDialog, BeginsInTheDocumentsAndThenWhereTheLastFileWas) {
  ASSERT_TRUE(SetCurrentDirectory("C:\\Program Files"));
  // The first turn begins in the documents although the current directory is another one. It picks
  // a file in C:\Letters, and so the second turn has to begin there.
  for (const CString folder : {"C:\\My Documents", "C:\\Letters"}) {
    CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter);
    answer("Open", [&](HWND dialog) {
      EXPECT_EQ(static_cast<CFileDialog*>(CWnd::FromHandle(dialog))->GetFolderPath(), folder);
      type(dialog, "C:\\Letters\\a.txt");
    });
    ASSERT_EQ(open.DoModal(), IDOK);
  }
}

TEST_F(FileDialog, TakesFilesWhosePathsHaveManyBytes) {
  const CString name =
      "Протокол заседания комиссии по вопросам благоустройства от 14 мая 2024 года";
  // The name is used twice, for the folder and for the file. In UTF-8 the path takes 276 bytes for
  // 158 characters, so it passes the 260 of MAX_PATH in bytes but not in characters.
  const CString folder = "C:\\" + name, path = folder + "\\" + name + ".txt";
  ASSERT_TRUE(CreateDirectory(folder, nullptr));
  // The temporary file is closed at the end of this statement, before the dialog looks for it.
  CFile(path, CFile::modeCreate | CFile::modeWrite).Write("x", 1);
  CFileDialog open(TRUE, "txt", nullptr, OFN_FILEMUSTEXIST | OFN_HIDEREADONLY, filter);
  answer("Open", [&](HWND dialog) { type(dialog, path); });
  ASSERT_EQ(open.DoModal(), IDOK);
  EXPECT_EQ(open.GetPathName(), path);
}

TEST_F(FileDialog, OpensInTheMiddleOfItsWindow) {
  CWnd letter;
  letter.CreateEx(0, nullptr, "Letter", WS_POPUP | WS_VISIBLE, CRect(60, 50, 760, 550), nullptr, 0);
  CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter, &letter);
  answer("Open", [&](HWND dialog) {
    CRect place, middle;
    GetWindowRect(dialog, &place);
    letter.GetWindowRect(middle);
    // The owner spans 60 to 760 and 50 to 550, so both centres must be at (410, 300).
    EXPECT_EQ(place.CenterPoint(), middle.CenterPoint());
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(open.DoModal(), IDCANCEL);
}

TEST_F(FileDialog, ComesBackInTheSizeThatThePersonGaveIt) {
  // Lives outside the loop, for the second dialog is compared with the size that the first one
  // had.
  RECT kept{};
  for (const bool isFirst : {true, false}) {
    CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter);
    answer("Open", [&](HWND dialog) {
      RECT window, list, button;
      if (isFirst) {
        GetWindowRect(dialog, &window);
        // The first dialog is made 120 wider and 90 higher than it came up. It is then cancelled,
        // so the size must be kept even when no file was chosen.
        SetWindowPos(dialog, {}, 10, 10, window.right - window.left + 120,
                     window.bottom - window.top + 90, SWP_NOZORDER);
      }
      GetWindowRect(dialog, &window);
      GetWindowRect(GetDlgItem(dialog, lst1), &list);
      GetWindowRect(GetDlgItem(dialog, IDOK), &button);
      EXPECT_GT(list.right, window.right - 30) << "the list grows with the window";
      EXPECT_GT(button.bottom, window.bottom - 60) << "the buttons stay at the bottom";
      if (!isFirst) {
        EXPECT_EQ(window.right - window.left, kept.right - kept.left);
        EXPECT_EQ(window.bottom - window.top, kept.bottom - kept.top);
      }
      kept = window;
      SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    });
    EXPECT_EQ(open.DoModal(), IDCANCEL);
  }
}

TEST_F(FileDialog, OpensOnTheMonitorOfItsOwner) {
  const CRect first(0, 0, 1024, 768), second(1024, 0, 2048, 768);
  // Two monitors side by side, and the work area of each is the whole monitor.
  platform::setMonitors({{first, first}, {second, second}});
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {1100, 50, 1900, 700});
  // A maximised owner has another rectangle than a normal one, so both states are tried.
  for (const int state : {SW_SHOWNORMAL, SW_SHOWMAXIMIZED}) {
    ShowWindow(owner, state);
    CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter, CWnd::FromHandle(owner));
    answer("Open", [&](HWND dialog) {
      CRect place;
      GetWindowRect(dialog, place);
      // The part shared with the second monitor equals the whole dialog only if nothing of it
      // sticks out.
      EXPECT_EQ(place & second, place) << place.left;
      SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    });
    EXPECT_EQ(open.DoModal(), IDCANCEL);
  }
}

TEST_F(FileDialog, NamesThePlacesAsPeopleKnowThem) {
  CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter);
  open.m_ofn.lpstrInitialDir = "C:\\Letters\\Old";
  answer("Open", [&](HWND dialog) {
    auto& places = *static_cast<CComboBox*>(CWnd::FromHandle(GetDlgItem(dialog, cmb2)));
    std::vector<std::string> names;
    for (int i = 0; i < places.GetCount(); ++i) {
      CString name;
      places.GetLBText(i, name);
      names.emplace_back(name.view());
    }
    // Other places may be in the box as well, so the names are looked for among them and not
    // compared as a full list.
    EXPECT_THAT(names, testing::IsSupersetOf({"Desktop", "Documents", "Home (H:)", "Letters"}));
    EXPECT_EQ(names[static_cast<std::size_t>(places.GetCurSel())], "Old");
    const auto choose = [&](const std::string& name) {
      // The names were read from the box in its own order, so the position in the vector is the
      // index in the box.
      const auto place = std::ranges::find(names, name) - names.begin();
      places.SetCurSel(static_cast<int>(place));
      // CB_SETCURSEL sends no notification to the parent, so the one that a person's choice would
      // cause is sent by hand.
      SendMessage(dialog, WM_COMMAND, MAKEWPARAM(cmb2, CBN_SELCHANGE),
                  static_cast<LPARAM>(places.m_hWnd.number()));
    };
    choose("Letters");
    EXPECT_THAT(shownIn(dialog), testing::ElementsAre("Old", "a.txt", "b.txt"));
    choose("Documents");
    EXPECT_EQ(static_cast<CFileDialog*>(CWnd::FromHandle(dialog))->GetFolderPath(),
              "C:\\My Documents");
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(open.DoModal(), IDCANCEL);
}

TEST_F(FileDialog, OpensASelectedFolderUnlessANameIsTyped) {
  CFileDialog open(TRUE, "txt", nullptr, OFN_FILEMUSTEXIST | OFN_HIDEREADONLY, filter);
  open.m_ofn.lpstrInitialDir = "C:\\Letters";
  answer("Open", [&](HWND dialog) {
    // With the focus on the list, the space bar selects the first row, the folder "Old", and
    // Return opens it. The folder is empty, and so an empty list shows that it was entered.
    listOf(dialog).SetFocus();
    pressKey(VK_SPACE);
    pressKey(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return shownIn(dialog).empty(); }));
    // This button leads up to C:\Letters again, whose three rows are "Old", "a.txt" and "b.txt".
    click(GetDlgItem(dialog, psh15));
    EXPECT_TRUE(pumpUntil([&] { return shownIn(dialog).size() == 3; }));
    // The same folder once more, this time opened with the OK button instead of the keyboard.
    listOf(dialog).SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    click(GetDlgItem(dialog, IDOK));
    EXPECT_TRUE(pumpUntil([&] { return shownIn(dialog).empty(); }));
    click(GetDlgItem(dialog, psh15));
    EXPECT_TRUE(pumpUntil([&] { return shownIn(dialog).size() == 3; }));
    // The folder is selected again, but now a name is typed. OK has to take the name and close the
    // dialog rather than open the folder.
    listOf(dialog).SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    SetFocus(GetDlgItem(dialog, edt1));
    // The full name is needed because the fixture has a type of its own, which would hide this
    // one. The "\r" presses Return.
    platform::test::type("a.txt\r");
  });
  ASSERT_EQ(open.DoModal(), IDOK);
  EXPECT_EQ(open.GetPathName(), "C:\\Letters\\a.txt");
}

TEST_F(FileDialog, LeadsFromTheDocumentsToTheHomeFolder) {
  platform::setHostVariable("QUORVANTA_HOST_PLACES", "1");
  // The home folder gets the two folders that the host's places stand for, before the dialog asks
  // for them.
  for (const char* const folder : {"/Documents", "/Pictures"})
    std::filesystem::create_directories(getenv("HOME") + std::string(folder));
  platform::defineDrive({.letter = 'F'});  // the drives are looked at anew
  CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter);
  open.m_ofn.lpstrInitialDir = "C:\\My Documents";
  answer("Open", [&](HWND dialog) {
    const auto folder = [&] {
      return static_cast<CFileDialog*>(CWnd::FromHandle(dialog))->GetFolderPath();
    };
    EXPECT_EQ(folder(), "C:\\My Documents");
    SendMessage(dialog, WM_COMMAND, psh15, 0);
    // By its path the folder above would be C:\, but the way up from the documents leads to the
    // home folder.
    EXPECT_EQ(folder(), "H:\\");
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(open.DoModal(), IDCANCEL);
}

TEST_F(FileDialog, LongNamesCanBeToldApart) {
  // Both names share this long start, so a label cut at its end would look the same for the two
  // files.
  const CString start = "C:\\Letters\\Letter to all members of the club about the summer party ";
  for (const char* const end : {"in June.txt", "in July, at the lake beside the old mill.txt"})
    CFile(start + end, CFile::modeCreate | CFile::modeWrite).Close();
  CFileDialog open(TRUE, "txt", nullptr, OFN_HIDEREADONLY, filter);
  open.m_ofn.lpstrInitialDir = "C:\\Letters";
  answer("Open", [&](HWND dialog) {
    savePicture(dialog, "open-long-names");
    const CListCtrl& list = listOf(dialog);
    CRect label, seen;
    // Rows 0 to 2 are "Old", "a.txt" and "b.txt". Row 3 is the first of the long names, the one
    // with "July", which sorts before "June" and is also the longer.
    list.GetItemRect(3, &label, LVIR_LABEL);
    list.GetClientRect(&seen);
    // Either all of it shows or a tip tells the rest.
    if (list.GetStringWidth(list.GetItemText(3, 0)) > label.Width() || label.right > seen.right) {
      const HWND tips(list.SendMessage(LVM_GETTOOLTIPS));
      // Ten milliseconds instead of the usual delay, so the wait below is short.
      SendMessage(tips, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
      // A little way into the label, so that the mouse rests on the text and not on its edge.
      label.left += 20;
      // The mouse is moved on the screen, while the list gave the label in its own coordinates.
      list.ClientToScreen(&label);
      moveMouse({label.left, label.top + 5});
      EXPECT_TRUE(pumpUntil([&] { return IsWindowVisible(tips); }));
    }
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(open.DoModal(), IDCANCEL);
}

TEST_F(FileDialog, AsksBeforeItReplacesAFile) {
  CFileDialog save(FALSE, "txt", "a.txt", OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY, filter);
  save.m_ofn.lpstrInitialDir = "C:\\Letters";
  save.m_ofn.lpstrTitle = "Save Message As";
  answer("Save Message As", [&](HWND dialog) {
    // "a.txt" is already there, so OK brings up the question. The answer No leads back to the
    // dialog, where the two names below are typed.
    answer("already exists", IDNO);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    type(dialog, "Old");  // a folder opens
    // The dialog is in "Old" by now and adds the extension, which gives C:\Letters\Old\letter.txt.
    type(dialog, "letter");
  });
  ASSERT_EQ(save.DoModal(), IDOK);
  EXPECT_EQ(save.GetPathName(), "C:\\Letters\\Old\\letter.txt");
}

TEST_F(FileDialog, SavesUnderWhatIsTypedOrSaysWhatIsWrong) {
  // In each case one of the last two fields is empty: either a file is saved or a message is told.
  // An ending counts as an extension when a filter knows it, so "letter.TXT" stays as it is while
  // "Release 2.0" becomes "Release 2.0.htm". Quotes around the whole name are taken off, but
  // inside it they are refused. A slash leads into a folder that exists, as in "Old/letter", while
  // "Invoice 1/2027" is refused as a name.
  const struct {
    CString typed;
    std::string saved, told;
  } cases[] = {
      {"letter", "letter.htm", ""},
      {"letter.html", "letter.html", ""},
      {"letter.TXT", "letter.TXT", ""},
      {"Version 2.0 is out", "Version 2.0 is out.htm", ""},
      {"Dr. Who at example.com", "Dr. Who at example.com.htm", ""},
      {"Release 2.0", "Release 2.0.htm", ""},
      {"\"in quotes\"", "in quotes.htm", ""},
      {"Old\\letter", "Old\\letter.htm", ""},
      {"Old/letter", "Old\\letter.htm", ""},
      {"Grüße 2027", "Grüße 2027.htm", ""},
      {"Invoice 1/2027", "", "not valid"},
      {"Invoice 1:2027", "", "not valid"},
      {"Really?", "", "not valid"},
      {"The \"best\" page", "", "not valid"},
      {"nul", "", "not valid"},
      {"No such folder\\letter", "", "Path does not exist"},
      {"No such folder\\", "", "Path does not exist"},
      {"X:\\letter", "", "Path does not exist"},
      {std::string(300, 'l').c_str(), "", "too long"},
  };
  for (const auto& each : cases) {
    // Each case gets a new dialog that begins in C:\Letters, so a folder entered in one case does
    // not carry over to the next.
    CFileDialog save(FALSE, "htm", "", OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY,
                     "Web Page (*.htm;*.html)|*.htm;*.html|Text File (*.txt)|*.txt||");
    save.m_ofn.lpstrInitialDir = "C:\\Letters";
    bool isTold = false;
    answer("Save As", [&](HWND dialog) {
      // A box is awaited only where one must come, and before the name is typed, since it appears
      // inside that call.
      if (!each.told.empty())
        answer(each.told, [&](HWND box) {
          isTold = true;
          SendMessage(box, WM_COMMAND, IDOK, 0);
        });
      type(dialog, each.typed);
      // A refused name leaves the dialog open, so it has to be cancelled or DoModal would not
      // return.
      if (!each.told.empty()) SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    });
    EXPECT_EQ(save.DoModal(), each.told.empty() ? IDOK : IDCANCEL) << each.typed;
    // This catches a message that did not come, which the result IDCANCEL alone would not show.
    EXPECT_EQ(isTold, !each.told.empty()) << each.typed;
    if (each.told.empty()) {
      EXPECT_EQ(save.GetPathName(), CString("C:\\Letters\\" + each.saved)) << each.typed;
    }
  }
}

TEST_F(FileDialog, ProposesOnlyNamesThatCanBe) {
  CFileDialog save(FALSE, "txt", "Re: 1/2027 - why?", OFN_HIDEREADONLY, filter);
  save.m_ofn.lpstrInitialDir = "C:\\Letters";
  // OK is pressed with the proposed name untouched, so what comes back is the dialog's own
  // correction.
  answer("Save As", [](HWND dialog) { SendMessage(dialog, WM_COMMAND, IDOK, 0); });
  ASSERT_EQ(save.DoModal(), IDOK);
  // The colon, the slash and the question mark each become an underscore, and the default
  // extension is added.
  EXPECT_EQ(save.GetPathName(), "C:\\Letters\\Re_ 1_2027 - why_.txt");
}

TEST_F(FileDialog, GivesSeveralFilesOrSaysHowMuchRoomTheyNeed) {
  char names[10000] = {};
  OPENFILENAME file;
  file.lpstrFile = names;
  file.nMaxFile = sizeof names;
  file.lpstrInitialDir = "C:\\Letters";
  file.Flags = OFN_EXPLORER | OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST;
  // Several names are given in quotes with a space between them. "c.htm" is accepted by name,
  // whatever the list shows.
  answer("Open", [](HWND dialog) { type(dialog, "\"a.txt\" \"c.htm\""); });
  ASSERT_TRUE(GetOpenFileName(&file));
  // The result is the folder, then each name, every part closed by a zero, and one more zero at
  // the end: 11 + 6 + 6 + 1 = 24 bytes. The length is given because the text would otherwise end
  // at the first zero.
  EXPECT_EQ(std::string(names, 24), std::string("C:\\Letters\0a.txt\0c.htm\0\0", 24));
  // The first name begins after the 10 characters of the folder and their zero.
  EXPECT_EQ(file.nFileOffset, 11);

  // The buffer is also read as the proposed name, so the result of the first call is cleared.
  names[0] = '\0';
  // Twelve bytes hold the folder but not the two names, for which 24 are needed.
  file.nMaxFile = 12;
  answer("Open", [](HWND dialog) { type(dialog, "\"a.txt\" \"c.htm\""); });
  EXPECT_FALSE(GetOpenFileName(&file));
  EXPECT_EQ(CommDlgExtendedError(), FNERR_BUFFERTOOSMALL);
}

TEST(FontDialog, TakesFaceSizeAndStyle) {
  CFontDialog font;
  answer("Font", [](HWND dialog) {
    savePicture(dialog, "font");
    auto* const faces = static_cast<CComboBox*>(CWnd::FromHandle(GetDlgItem(dialog, cmb1)));
    for (int i = 0; i < faces->GetCount(); ++i) {
      CString face;
      faces->GetLBText(i, face);
      // No face may come with an addition in square brackets; it is the bare name that a program
      // stores and asks for.
      EXPECT_LT(face.Find('['), 0) << face;
    }
    SetDlgItemText(dialog, cmb1, "Courier New");
    // Index 3 is the style that is both bold and italic, as the last check confirms.
    SendDlgItemMessage(dialog, cmb2, CB_SETCURSEL, 3, 0);
    SetDlgItemText(dialog, cmb3, "14");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  ASSERT_EQ(font.DoModal(), IDOK);
  EXPECT_EQ(font.GetFaceName(), "Courier New");
  // The size is given in tenths of a point, so 14 points are 140.
  EXPECT_EQ(font.GetSize(), 140);
  EXPECT_TRUE(font.IsBold() && font.IsItalic());
}

TEST(ColorDialog, TakesAFieldOrNumbers) {
  CColorDialog color(RGB(1, 2, 3));
  answer("Color", [](HWND dialog) {
    savePicture(dialog, "color");
    // The fields begin with the parts of the colour handed in, and this one holds the green, 2.
    EXPECT_EQ(GetDlgItemInt(dialog, edt2, nullptr, FALSE), 2u);
    // Only the red is changed, so green and blue must come back as they were given.
    SetDlgItemText(dialog, edt1, "255");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  ASSERT_EQ(color.DoModal(), IDOK);
  EXPECT_EQ(color.GetColor(), RGB(255, 2, 3));
}

TEST(PrintDialog, KnowsThePrintersOfWinIni) {
  CPrintDialog print(FALSE);
  // Nothing names a printer yet, so there are no defaults to be had.
  EXPECT_FALSE(print.GetDefaults());
  // This entry names the default printer, while the section "devices" below lists the printers
  // that can be chosen.
  WriteProfileString("windows", "device", "Office,PSCRIPT,LPT1:");
  WriteProfileString("devices", "Office", "PSCRIPT,LPT1:");
  WriteProfileString("devices", "Hall", "HPPCL,LPT2:");
  ASSERT_TRUE(print.GetDefaults());
  EXPECT_EQ(print.GetDeviceName(), "Office");
  answer("Print", [](HWND dialog) {
    savePicture(dialog, "print");
    // Chooses the second printer, "Hall". Its port has to come from its own entry and not from
    // that of the default printer.
    SendDlgItemMessage(dialog, cmb4, CB_SETCURSEL, 1, 0);
    SetDlgItemInt(dialog, edt3, 2, FALSE);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  ASSERT_EQ(print.DoModal(), IDOK);
  EXPECT_EQ(print.GetDeviceName(), "Hall");
  EXPECT_EQ(print.GetPortName(), "LPT2:");
  EXPECT_EQ(print.GetCopies(), 2);
}

// "lpoptions" is how the host tells it.
TEST(PrintDialog, TakesThePaperThatLiesInThePrinter) {
  const std::string folder = platform::hostPath("C:\\"), program = folder + "/lpoptions";
  // The script fails unless its first and third arguments are "-p" and "-l", and it takes the
  // printer's name from the second. The asterisk marks the paper that is set. For "Off" it sleeps
  // without end, like a printer that does not answer.
  std::ofstream(program) << "#!/bin/sh\n[ \"$1 $3\" = '-p -l' ] || exit 1\ncase $2 in\n"
                            "Office) echo 'PageSize/Media Size: Letter *A4 A5' ;;\n"
                            "\"Ann's\") echo 'PageSize/Media Size: *Letter A4 A5' ;;\n"
                            "Off) exec sleep infinity ;;\nesac\n";
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  platform::setHostVariable("PATH", folder + ":" + getenv("PATH"));
  CPrintDialog print(FALSE);
  // "Office" has the asterisk at A4 and "Ann's" at Letter. The apostrophe in the second name shows
  // that the name reaches the host's program whole.
  for (const auto& [printer, paper] :
       {std::pair("Office", DMPAPER_A4), {"Ann's", DMPAPER_LETTER}}) {
    WriteProfileString("windows", "device", CString(printer) + ",WINSPOOL,LPT1:");
    ASSERT_TRUE(print.GetDefaults());
    EXPECT_EQ(print.GetDevMode()->dmPaperSize, paper) << printer;
  }
  WriteProfileString("windows", "device", "Off,WINSPOOL,LPT1:");
  // The script never ends for this printer, so the call must stop waiting for it and still give
  // the defaults.
  EXPECT_TRUE(print.GetDefaults()) << "it is switched off";
}

TEST(FolderDialog, BeginsWhereTheCallerWantsAndGivesThePath) {
  CreateDirectory("C:\\Program Files", nullptr);
  CreateDirectory("C:\\Program Files\\Quorvanta", nullptr);
  BROWSEINFO info;
  info.ulFlags = BIF_RETURNONLYFSDIRS | BIF_STATUSTEXT;
  // Once the dialog is ready, the callback sets the starting folder; TRUE says that it is passed
  // as a path and not as an item list. For other messages the parameter is taken as an item list,
  // and its path is shown as the status text if it has one.
  info.lpfn = [](HWND dialog, UINT what, LPARAM place, LPARAM) {
    char path[MAX_PATH];
    if (what == BFFM_INITIALIZED)
      SendMessage(dialog, BFFM_SETSELECTION, TRUE,
                  reinterpret_cast<LPARAM>("C:\\Program Files\\Quorvanta"));
    else if (SHGetPathFromIDList(reinterpret_cast<LPCITEMIDLIST>(place), path))
      SendMessage(dialog, BFFM_SETSTATUSTEXT, 0, reinterpret_cast<LPARAM>(path));
    return 0;
  };
  answer("Browse for Folder", [](HWND dialog) {
    savePicture(dialog, "folder");
    // Nothing is chosen by hand, so the result must be the folder that the callback selected.
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  const LPITEMIDLIST place = SHBrowseForFolder(&info);
  ASSERT_TRUE(place);
  char path[MAX_PATH];
  EXPECT_TRUE(SHGetPathFromIDList(place, path));
  EXPECT_STREQ(path, "C:\\Program Files\\Quorvanta");
  // The item list belongs to the caller, who has to free it.
  CoTaskMemFree(place);
}

TEST(FolderDialog, OffersThePlacesOfTheFileWindows) {
  CreateDirectory("C:\\My Documents", nullptr);
  CreateDirectory("C:\\My Documents\\Letters", nullptr);
  answer("Browse for Folder", [](HWND dialog) {
    auto& tree =
        *static_cast<CTreeCtrl*>(CWnd::FromHandle(FindWindowEx(dialog, {}, WC_TREEVIEW, nullptr)));
    std::vector<std::string> names;
    // Walks along the top row of the tree only; the folders below it are not visited.
    for (HTREEITEM item = tree.GetRootItem(); item; item = tree.GetNextSiblingItem(item))
      names.emplace_back(tree.GetItemText(item).view());
    EXPECT_THAT(names, testing::IsSupersetOf({"Desktop", "Documents", "Home (H:)"}));
    SendMessage(dialog, BFFM_SETSELECTION, TRUE,
                reinterpret_cast<LPARAM>("C:\\My Documents\\Letters"));
    EXPECT_EQ(tree.GetItemText(tree.GetSelectedItem()), "Letters");
    // The path could also be reached through drive C:, but the folder must be found below
    // "Documents".
    EXPECT_EQ(tree.GetItemText(tree.GetParentItem(tree.GetSelectedItem())), "Documents");
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  BROWSEINFO info;
  // A cancelled dialog gives no item list, so there is nothing to free.
  EXPECT_FALSE(SHBrowseForFolder(&info));
}

}  // namespace
