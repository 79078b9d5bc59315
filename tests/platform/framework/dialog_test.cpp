// An account dialog with data exchange, limits and a button that follows its fields.
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Tests modal and modeless dialogs, dialogs from another module, property sheets and tool tips
// from the outside, as a user would work them. A modal test first hands a callback to answer, then
// calls DoModal; the callback runs while the dialog is open and must bring it to an end, after
// which the test reads the result and the members. This account dialog serves several of the
// tests: its exchange copies members to controls at the start and back on OK, and its idle handler
// keeps the OK button in step with the name field.
class CAccountDialog : public CDialog {
 public:
  CAccountDialog() : CDialog(129u) {}

  CString name = "ada";
  int port = 110;
  int save = 1;
  int updates = 0;

 protected:
  void DoDataExchange(CDataExchange* exchange) override {
    CDialog::DoDataExchange(exchange);
    DDX_Text(exchange, 1001, name);
    // A DDV call must directly follow the DDX call of the same control, because a failure puts the
    // focus on the control exchanged last. While loading, this one also sets the limit of 8 that
    // the test reads from the edit field.
    DDV_MaxChars(exchange, name, 8);
    DDX_Text(exchange, 1002, port);
    DDV_MinMaxInt(exchange, port, 1, 65535);
    DDX_Check(exchange, 1003, save);
  }
  BOOL OnInitDialog() override {
    for (const char* city : {"Amsterdam", "Berlin", "Paris"})
      SendDlgItemMessage(1006, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(city));
    // The base call runs the first exchange, which is why field 1002 already shows "110" when the
    // test's callback looks.
    return CDialog::OnInitDialog();
  }
  afx_msg LRESULT OnKickIdle(WPARAM, LPARAM) {
    // The modal loop sends WM_KICKIDLE when its queue runs empty. FALSE leaves buttons without an
    // update handler as they are instead of disabling them.
    UpdateDialogControls(this, FALSE);
    return 0;
  }
  afx_msg void OnUpdateOk(CCmdUI* item) {
    ++updates;
    // Asks the control and not the member name, which changes only when data is exchanged.
    item->Enable(GetDlgItem(1001)->GetWindowTextLength() > 0);
  }
  DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CAccountDialog, CDialog)
ON_MESSAGE(WM_KICKIDLE, &CAccountDialog::OnKickIdle)
ON_UPDATE_COMMAND_UI(IDOK, &CAccountDialog::OnUpdateOk)
END_MESSAGE_MAP()

TEST(Dialog, ExchangesItsDataAndInsistsOnValidValues) {
  CAccountDialog account;
  std::string shown;
  answer(129, [&](HWND dialog) {
    char text[64];
    GetDlgItemText(dialog, 1002, text, sizeof text);
    shown = text;
    EXPECT_EQ(SendDlgItemMessage(dialog, 1001, EM_GETLIMITTEXT, 0, 0), 8);

    SetDlgItemText(dialog, 1001, "grace");
    CheckDlgButton(dialog, 1003, FALSE);
    SetDlgItemText(dialog, 1002, "pop3");
    // The answer has to be set up before IDOK is sent, since that SendMessage returns only after
    // the message box has closed.
    answer("Please enter an integer.", IDOK);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    EXPECT_TRUE(IsWindowVisible(dialog));
    EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 1002));
    // This converts to an integer but exceeds 65535, so the complaint now comes from the range
    // check and not from the conversion.
    SetDlgItemText(dialog, 1002, "70000");
    answer("Please enter an integer between 1 and 65535.", IDOK);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    SetDlgItemText(dialog, 1002, "995");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(account.DoModal(), IDOK);
  EXPECT_EQ(shown, "110");
  EXPECT_EQ(account.name, "grace");
  EXPECT_EQ(account.port, 995);
  EXPECT_EQ(account.save, 0);
  EXPECT_EQ(account.m_hWnd, nullptr);
}

TEST(Dialog, ButtonsFollowTheFieldsWhileItIsIdle) {
  CAccountDialog account;
  answer(129, [&](HWND dialog) {
    savePicture(dialog, "account");
    const HWND ok = GetDlgItem(dialog, IDOK);
    SetDlgItemText(dialog, 1001, "");
    // Gives the loop a message to work off after the field was emptied, so that it falls idle
    // again and updates the button.
    PostMessage(dialog, WM_NULL, 0, 0);
    // Polls until the idle update has disabled OK and only then cancels; the dialog stays open for
    // as long as the button is enabled.
    SetTimer(dialog, 1, 10, [](HWND window, UINT, UINT_PTR, DWORD) {
      if (IsWindowEnabled(GetDlgItem(window, IDOK))) return;
      KillTimer(window, 1);
      PostMessage(window, WM_COMMAND, IDCANCEL, 0);
    });
    EXPECT_TRUE(IsWindowEnabled(ok));
  });
  EXPECT_EQ(account.DoModal(), IDCANCEL);
  // Cancel copies nothing back, so the emptied field never reaches the member.
  EXPECT_EQ(account.name, "ada");
  EXPECT_GT(account.updates, 0);
}

class CQuickDialog : public CDialog {
 public:
  CQuickDialog() : CDialog(129u) {}
  BOOL OnInitDialog() override {
    // Ends the dialog before DoModal would show it; the result 42 must still come through and no
    // window may be recorded as opened.
    EndDialog(42);
    return TRUE;
  }
};

TEST(Dialog, OneThatEndsWhileItBeginsIsNeverShown) {
  forgetOpened();
  CQuickDialog quick;
  EXPECT_EQ(quick.DoModal(), 42);
  EXPECT_TRUE(opened().empty());
  EXPECT_EQ(CDialog(9999u).DoModal(), -1);
}

TEST(Dialog, EndsAfterTheBoxThatItHasOpened) {
  CAccountDialog account;
  answer(129, [&](HWND) {
    answer("Discard", [&](HWND box) {
      // Called while the box still runs its own loop, this only settles the result 5. The box must
      // survive it and return IDYES before the dialog closes.
      account.EndDialog(5);
      EXPECT_TRUE(IsWindow(box));
      SendMessage(box, WM_COMMAND, IDYES, 0);
    });
    EXPECT_EQ(account.MessageBox("Discard the changes?", "Account", MB_YESNO), IDYES);
  });
  EXPECT_EQ(account.DoModal(), 5);
}

TEST(Dialog, ABoxHoldsTheModelessDialogThatOpensIt) {
  CWinApp app;
  TestWindow main(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  CWnd frame;
  // The handle stays the property of main; frame merely borrows it and must detach at the end, or
  // its destructor would destroy a window that isn't its own.
  frame.Attach(main);
  app.m_pMainWnd = &frame;
  CAccountDialog account;
  ASSERT_TRUE(account.Create(129u, &frame));
  account.ShowWindow(SW_SHOW);
  EXPECT_EQ(GetLastActivePopup(main), account.m_hWnd);
  answer("Discard", [&](HWND box) {
    EXPECT_EQ(GetWindow(box, GW_OWNER), account.m_hWnd);
    EXPECT_EQ(GetLastActivePopup(main), box);
    EXPECT_FALSE(account.IsWindowEnabled());
    EXPECT_FALSE(frame.IsWindowEnabled());
    SendMessage(box, WM_COMMAND, IDYES, 0);
  });
  // No owner is given, so it has to be found: the last active popup of the main window, here the
  // modeless dialog. Both that dialog and the frame are disabled until the box closes.
  EXPECT_EQ(AfxMessageBox("Discard the changes?", MB_YESNO), IDYES);
  EXPECT_EQ(GetActiveWindow(), account.m_hWnd);
  EXPECT_TRUE(account.IsWindowEnabled() && frame.IsWindowEnabled());
  account.DestroyWindow();
  EXPECT_EQ(GetLastActivePopup(main), HWND(main));
  app.m_pMainWnd = nullptr;
  frame.Detach();
}

TEST(Dialog, AnotherModuleFindsItsOwnResources) {
  const HMODULE library = LoadLibrary("test-page");
  ASSERT_TRUE(library) << GetLastError();
  const auto newPage = reinterpret_cast<CDialog* (*)(CWnd*)>(GetProcAddress(library, "NewPage"));
  CDialog* const page = newPage(nullptr);
  ASSERT_TRUE(page);
  // Kept because destroying the window also deletes the page object through its PostNcDestroy,
  // after which page can't be asked any more.
  const HWND window = page->m_hWnd;
  CString title, text;
  page->GetWindowText(title);
  page->GetDlgItemText(1001, text);
  EXPECT_EQ(title, "Greeting");
  EXPECT_EQ(text, "from the library");
  // Also later, when the program dispatches its messages.
  page->SendMessage(WM_COMMAND, 5);
  // The command handler ran after NewPage had returned and its module state guard was gone, yet
  // string 77 must still come from the library; the program's own 77 is checked next.
  page->GetDlgItemText(1001, text);
  EXPECT_EQ(text, "the library's own");
  EXPECT_EQ(CString(MAKEINTRESOURCE(77)), "the program's");
  page->DestroyWindow();
  EXPECT_FALSE(IsWindow(window));
  // Comes last because the page's code, its destructor included, lies in the library.
  FreeLibrary(library);
}

class CNamePage : public CPropertyPage {
 public:
  CNamePage() : CPropertyPage(130u) {}
  CString name;
  void DoDataExchange(CDataExchange* exchange) override { DDX_Text(exchange, 1001, name); }
  BOOL OnSetActive() override {
    static_cast<CPropertySheet*>(GetParent())->SetWizardButtons(PSWIZB_NEXT);
    return CPropertyPage::OnSetActive();
  }
  // -1 keeps the wizard on this page while the field is empty; 0 lets it go on to the next one.
  LRESULT OnWizardNext() override { return GetDlgItem(1001)->GetWindowTextLength() ? 0 : -1; }
};
class CReadyPage : public CPropertyPage {
 public:
  CReadyPage() : CPropertyPage(131u) {}
  int left = 0;
  BOOL OnKillActive() override {
    ++left;
    return CPropertyPage::OnKillActive();
  }
  BOOL OnSetActive() override {
    static_cast<CPropertySheet*>(GetParent())->SetWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
    return CPropertyPage::OnSetActive();
  }
};

TEST(PropertySheet, AWizardKeepsAPageUntilItIsFilled) {
  CNamePage name;
  CReadyPage ready;
  CPropertySheet wizard("Filters");
  wizard.AddPage(&name);
  wizard.AddPage(&ready);
  wizard.SetWizardMode();
  answer("Welcome", [&](HWND) {
    savePicture(wizard, "wizard");
    wizard.PressButton(PSBTN_NEXT);
    EXPECT_EQ(wizard.GetActivePage(), &name);
    name.GetDlgItem(1001)->SetFocus();
    // Steps past the page's last field, so the focus must leave the page and land on a button of
    // the sheet around it.
    name.SendMessage(WM_NEXTDLGCTL);  // as a field with several lines does for Tab
    EXPECT_EQ(GetFocus(), wizard.GetDlgItem(ID_WIZNEXT)->m_hWnd);
    name.SetDlgItemText(1001, "Ada");
    wizard.PressButton(PSBTN_NEXT);
    EXPECT_EQ(wizard.GetActivePage(), &ready);
    wizard.PressButton(PSBTN_BACK);
    EXPECT_EQ(wizard.GetActivePage(), &name);
    EXPECT_EQ(ready.left, 1) << "a page keeps its data whichever way it is left";
    wizard.PressButton(PSBTN_NEXT);
    EXPECT_TRUE(wizard.GetDlgItem(ID_WIZFINISH)->IsWindowVisible());
    wizard.PressButton(PSBTN_FINISH);
  });
  // A wizard reports the ID of its finish button, where an ordinary sheet reports IDOK.
  EXPECT_EQ(wizard.DoModal(), static_cast<INT_PTR>(ID_WIZFINISH));
  EXPECT_EQ(name.name, "Ada");
}

class CFontPage : public CNamePage {
 public:
  int applied = 0;
  // Skips the version in CNamePage, which sets wizard buttons, because these pages stand in a
  // sheet with tabs.
  BOOL OnSetActive() override { return CPropertyPage::OnSetActive(); }
  BOOL OnApply() override {
    ++applied;
    return !name.IsEmpty();
  }
};

class CPageWithButton : public CFontPage {
 public:
  int pressed = 0;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    // The comparison adds 1 for the page's own button and 0 for other commands, which all still go
    // on to the base.
    pressed += LOWORD(wParam) == 1002;
    return CFontPage::OnCommand(wParam, lParam);
  }
};

TEST(PropertySheet, EnterPressesTheButtonOfItsPage) {
  CPageWithButton page;
  page.name = "Arial";
  CPropertySheet settings("Settings");
  settings.AddPage(&page);
  answer("Settings", [&](HWND) {
    CButton choose;
    choose.Create("...", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(10, 60, 40, 80), &page, 1002);
    choose.SetFocus();
    // Enter must press the focused button on the page rather than the sheet's OK, which would
    // close the sheet.
    pressKey(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return page.pressed == 1; }));
    settings.PressButton(PSBTN_OK);
  });
  EXPECT_EQ(settings.DoModal(), IDOK);
}

TEST(PropertySheet, TabsApplyAllPagesThatWereSeen) {
  CFontPage first, second, never;
  CPropertySheet settings("Settings");
  for (CPropertyPage* const page : {&first, &second, &never}) settings.AddPage(page);
  answer("Settings", [&](HWND dialog) {
    savePicture(dialog, "settings");
    EXPECT_FALSE(settings.GetDlgItem(ID_APPLY_NOW)->IsWindowEnabled());
    first.SetDlgItemText(1001, "Arial");
    first.SetModified();
    EXPECT_TRUE(settings.GetDlgItem(ID_APPLY_NOW)->IsWindowEnabled());
    RECT tab;
    settings.GetTabControl()->GetItemRect(1, &tab);
    settings.GetTabControl()->ClientToScreen(&tab);
    click({(tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2});
    pump();
    EXPECT_EQ(settings.GetActiveIndex(), 1);
    settings.PressButton(PSBTN_OK);  // the second page has no name yet
    EXPECT_TRUE(settings.IsWindowVisible());
    second.SetDlgItemText(1001, "Courier");
    settings.PressButton(PSBTN_OK);
  });
  EXPECT_EQ(settings.DoModal(), IDOK);
  // Two rounds of OK: the first applies page one, then stops at page two with its empty name; the
  // second applies both again. The third page was never shown, so it isn't asked.
  EXPECT_EQ(first.applied, 2);
  EXPECT_EQ(second.applied, 2);
  EXPECT_EQ(never.applied, 0);
}

// Tips come from the string with the control's number, as the dialog says.
class CTipDialog : public CDialog {
 public:
  CTipDialog() : CDialog(129u) {}
  std::vector<UINT_PTR> asked;

 protected:
  BOOL OnInitDialog() override {
    EnableToolTips();
    return TRUE;
  }
  afx_msg BOOL OnNeedText(UINT, NMHDR* header, LRESULT*) {
    auto* const tip = reinterpret_cast<TOOLTIPTEXT*>(header);
    // For a tip that belongs to a control, idFrom carries the window handle and not the ID, so the
    // ID has to be fetched from the window.
    asked.push_back(static_cast<UINT_PTR>(::GetDlgCtrlID(HWND(header->idFrom))));
    // The tip reads this pointer after the handler has returned, so the text must outlive the
    // call, as a literal does.
    tip->lpszText = const_cast<LPSTR>("Your name");
    EXPECT_TRUE(GetThreadTip());
    EndDialog(IDOK);
    return TRUE;
  }
  DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CTipDialog, CDialog)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CTipDialog::OnNeedText)
END_MESSAGE_MAP()

TEST(ToolTips, AskTheDialogForTheControlBelowTheMouse) {
  CTipDialog dialog;
  answer(129, [](HWND window) {
    const POINT at = center(GetDlgItem(window, 1003));
    moveMouse({at.x - 5, at.y});
    moveMouse(at);
  });
  std::atomic<bool> over = false;
  // DoModal blocks this thread, so another one moves the timers on until the tip asks for its
  // text. It uses the local flag and must be joined before that goes out of scope.
  std::thread time([&] {
    for (; !over; Sleep(5)) platform::advanceTimers(200);
  });
  EXPECT_EQ(dialog.DoModal(), IDOK);
  over = true;
  time.join();
  EXPECT_THAT(dialog.asked, testing::Contains(1003u));
  EXPECT_FALSE(CWnd::GetThreadTip());
}

}  // namespace
