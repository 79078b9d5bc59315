/*
 * Asks the person what a web page needs to know and tells what became of downloads and saved
 * files. Question, sign-in and file dialogs are modal: a function runs one on its stack and
 * returns what was typed or chosen, or a refusal or empty result after Cancel. Find, download and
 * source windows are modeless and delete themselves in PostNcDestroy. The first two also enter
 * themselves in a map for each thread, by page window or download number, through which later
 * calls reach them, so all calls about one download must come on the same thread.
 */
#include "platform/html/control/page_dialogs.h"

#include <QRegularExpression>
#include <QUrl>
#include <map>

#include "platform/html/control/text.h"
#include "platform/html/downloads.h"
#include "platform/internet/host_names.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/files/paths.h"
#include "platform/shell/opening.h"
#include "platform/windows/controls/progress.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/settings.h"

namespace platform::html {

namespace {

constexpr char caption[] = "Web Page";
constexpr char downloadFolder[] = "C:\\My Documents\\Downloads";  // where the person has one
// The numbers start at 100 to stay clear of IDOK and IDCANCEL, which are 1 and 2 and name buttons
// in the same dialogs. upId and downId must stay neighbours, because CheckRadioButton clears the
// whole range between them.
enum ControlId : int {
  textId = 100,
  userId,
  passwordId,
  upId,
  downId,
  caseId,
  sourceId,
  progressId
};

CString cstring(const QString& text) { return CString(textOf(text)); }
QString textOfItem(const CWnd& dialog, int id) {
  CString text;
  dialog.GetDlgItemText(id, text);
  return textOf(text.view());
}

// Of what a server or a page's title proposes only a plain file name is left. Nothing in it turns
// its direction or pushes its end, which tells what the file is, out of sight.
CString fileNameFrom(const QString& proposal) {
  // Cc are control characters and Cf unseen format characters, among them those that reverse the
  // direction of writing. `extension` takes a last dot with one to ten ASCII letters, digits or
  // underscores after it.
  static const QRegularExpression forbidden(R"([<>:"|?*])"), unseen(R"([\p{Cc}\p{Cf}])"),
      ends(R"(^[. ]+|[. ]+$)"), extension(R"(\.\w{1,10}$)");
  // What follows the last slash of either kind is kept, so "../a\b.txt" becomes "b.txt".
  QString name = proposal.section('/', -1).section('\\', -1).simplified();
  // Unseen characters go first, since one at the very end would shield a dot or space before it
  // from `ends`. "..report?.pdf" turns into "report_.pdf".
  name.remove(unseen).replace(forbidden, "_").remove(ends);
  constexpr std::size_t longest = 120;
  // The end is set aside before the cut, so a long name loses letters before its extension and not
  // the extension itself: with ".html", five bytes, 115 are left for the start. The end has at
  // most 11 bytes, which keeps the subtraction above zero.
  const std::string end = textOf(extension.match(name).captured());
  const std::string start = textOf(name.remove(extension));
  const std::string text = std::string(cutToSize(start, longest - end.size())) + end;
  return CString(isDeviceName(text) ? "_" + text : text);
}

class CSignInDialog : public CDialog {
 public:
  // SS_NOPREFIX shows an ampersand in the server's or realm's name as it is, where a static text
  // would otherwise underline the next letter. InitModalIndirect keeps a pointer to the template,
  // which DoModal reads later, so layout_ has to be a member.
  CSignInDialog(const QString& server, const QString& realm, CWnd* parent)
      : layout_(dialogOf(
            {230, 106}, "Enter Network Password",
            {controlAt({7, 7, 223, 17}, "Static", -1, "Please type your user name and password.",
                       SS_LEFT | SS_NOPREFIX),
             controlAt({7, 23, 62, 33}, "Static", -1, "Site:", SS_LEFT),
             controlAt({64, 23, 223, 33}, "Static", -1, textOf(server).c_str(),
                       SS_LEFT | SS_NOPREFIX),
             controlAt({7, 36, 62, 46}, "Static", -1, "Realm:", SS_LEFT),
             controlAt({64, 36, 223, 46}, "Static", -1, textOf(realm).c_str(),
                       SS_LEFT | SS_NOPREFIX),
             controlAt({7, 53, 62, 63}, "Static", -1, "&User name:", SS_LEFT),
             controlAt({64, 51, 223, 63}, "Edit", userId, "",
                       ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP),
             controlAt({7, 69, 62, 79}, "Static", -1, "&Password:", SS_LEFT),
             controlAt({64, 67, 223, 79}, "Edit", passwordId, "",
                       ES_AUTOHSCROLL | ES_PASSWORD | WS_BORDER | WS_TABSTOP),
             controlAt({119, 85, 169, 99}, "Button", IDOK, "OK", BS_DEFPUSHBUTTON | WS_TABSTOP),
             controlAt({173, 85, 223, 99}, "Button", IDCANCEL, "Cancel",
                       BS_PUSHBUTTON | WS_TABSTOP)})) {
    InitModalIndirect(&layout_, parent);
  }
  SignIn given;

 protected:
  // The fields are read before the base class ends the dialog, as their windows are gone once
  // DoModal returns.
  void OnOK() override {
    given = {textOfItem(*this, userId), textOfItem(*this, passwordId)};
    CDialog::OnOK();
  }

 private:
  const DialogTemplate layout_;
};

// What a page's script asks the person to type.
class CQuestionDialog : public CDialog {
 public:
  CQuestionDialog(const std::string& title, const QString& question, const QString& proposal,
                  CWnd* parent)
      : answer(proposal),
        layout_(dialogOf(
            {230, 74}, title,
            {controlAt({7, 7, 223, 31}, "Static", -1, textOf(question).c_str(),
                       SS_LEFT | SS_NOPREFIX),
             controlAt({7, 35, 223, 47}, "Edit", textId, textOf(proposal).c_str(),
                       ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP),
             controlAt({119, 53, 169, 67}, "Button", IDOK, "OK", BS_DEFPUSHBUTTON | WS_TABSTOP),
             controlAt({173, 53, 223, 67}, "Button", IDCANCEL, "Cancel",
                       BS_PUSHBUTTON | WS_TABSTOP)})) {
    InitModalIndirect(&layout_, parent);
  }
  // Starts as the proposal, so after Cancel talkFor hands the proposal back, marked as refused.
  QString answer;

 protected:
  void OnOK() override {
    answer = textOfItem(*this, textId);
    CDialog::OnOK();
  }

 private:
  const DialogTemplate layout_;
};

// Modeless, one for each page's window; frees itself.
class CFindDialog : public CDialog {
 public:
  CFindDialog(HWND window, std::shared_ptr<DocumentOwner> page)
      : window_(window),
        page_(std::move(page)),
        layout_(dialogOf(
            {240, 62}, "Find",
            {controlAt({7, 9, 45, 19}, "Static", -1, "Fi&nd what:", SS_LEFT),
             controlAt({47, 7, 177, 19}, "Edit", textId, "",
                       ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP),
             controlAt({7, 42, 77, 52}, "Button", caseId, "Match &case",
                       BS_AUTOCHECKBOX | WS_TABSTOP),
             controlAt({87, 26, 177, 54}, "Button", -1, "Direction", BS_GROUPBOX | WS_GROUP),
             controlAt({94, 38, 124, 48}, "Button", upId, "&Up",
                       BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP),
             controlAt({130, 38, 170, 48}, "Button", downId, "&Down", BS_AUTORADIOBUTTON),
             controlAt({183, 7, 233, 21}, "Button", IDOK, "&Find Next",
                       BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP),
             controlAt({183, 24, 233, 38}, "Button", IDCANCEL, "Cancel",
                       BS_PUSHBUTTON | WS_TABSTOP)})) {
    // Entered before the window is created, so that a second showFindDialog for the same page
    // window finds this dialog. PostNcDestroy takes it out again.
    open()[window_] = this;
    if (CreateIndirect(&layout_, CWnd::FromHandle(window_))) ShowWindow(SW_SHOW);
  }
  static std::map<HWND, CFindDialog*>& open() {
    // Windows belong to the thread that made them, so a map for each thread needs no lock.
    static thread_local std::map<HWND, CFindDialog*> dialogs;
    return dialogs;
  }

 protected:
  BOOL OnInitDialog() override {
    CheckRadioButton(upId, downId, downId);
    return CDialog::OnInitDialog();
  }
  // Find Next and Enter both end here. The base class is not called, since it would end the
  // dialog, which has to stay for the next search. An absent answer from the page counts like one
  // that found nothing.
  void OnOK() override {
    const QString text = textOfItem(*this, textId);
    if (text.isEmpty()) return;
    const bool backwards = IsDlgButtonChecked(upId) != 0,
               matchCase = IsDlgButtonChecked(caseId) != 0;
    const auto found = page_->call(0, "findNext", {text, backwards, matchCase});
    if (found && found->toBool()) return uncoverSelection();
    MessageBox(("Cannot find \"" + textOf(text) + "\".").c_str(), "Find",
               MB_OK | MB_ICONINFORMATION);
  }
  // The base class would call EndDialog, which merely hides a modeless dialog. DestroyWindow leads
  // to PostNcDestroy and so frees the object.
  void OnCancel() override { DestroyWindow(); }
  void PostNcDestroy() override {
    open().erase(window_);
    delete this;
  }

 private:
  void uncoverSelection() {
    constexpr int gap = 8;
    const auto range = page_->call(0, "selection", {});
    const auto area = range ? page_->call(0, "rangeArea", {*range}) : std::nullopt;
    if (!area) return;
    const QJsonArray sides = area->toArray();
    const auto side = [&](int index) { return qRound(sides[index].toDouble()); };
    // The sides are read as left, top, right and bottom within the page's window. The added 1
    // keeps a selection without width from making an empty rectangle, with which IntersectRect
    // finds nothing in common.
    CRect found(side(0), side(1), side(2) + 1, side(3) + 1), own, both;
    CPoint corner(0, 0);
    ::ClientToScreen(window_, &corner);
    found.OffsetRect(corner.x, corner.y);
    GetWindowRect(own);
    if (!both.IntersectRect(found, own)) return;
    // The place above the selection is preferred: with its top at 300 and a dialog 120 high it is
    // 300 - 8 - 120 = 172. A top of 100 would give -28, so the dialog goes 8 below the selection
    // instead.
    const LONG above = found.top - gap - own.Height();
    SetWindowPos(nullptr, own.left, above >= 0 ? above : found.bottom + gap, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER);
  }

  const HWND window_;
  const std::shared_ptr<DocumentOwner> page_;
  const DialogTemplate layout_;
};

// Modeless, one for each download; frees itself.
class CDownloadDialog : public CDialog {
 public:
  CDownloadDialog(HWND page, const DownloadNews& news)
      : number_(news.number),
        cancel_(news.cancel),
        layout_(dialogOf({200, 62}, "File Download",
                         {controlAt({7, 7, 193, 17}, "Static", textId, "", SS_LEFT | SS_NOPREFIX),
                          controlAt({7, 22, 193, 34}, PROGRESS_CLASS, progressId, "", PBS_SMOOTH),
                          controlAt({143, 41, 193, 55}, "Button", IDCANCEL, "Cancel",
                                    BS_PUSHBUTTON | WS_TABSTOP)})) {
    // The entry comes before placeInCorner, which counts the map's entries and takes off one for
    // this dialog.
    open()[number_] = this;
    // No parent is given, which lets the window outlive the page's. `page` serves just to find the
    // work area to stand in.
    if (!CreateIndirect(&layout_)) return;
    placeInCorner(workAreaOf(page));
    // Shown without being activated, so that a new download does not take the keyboard from what
    // the person is typing.
    ShowWindow(SW_SHOWNOACTIVATE);
  }
  static std::map<int, CDownloadDialog*>& open() {
    static thread_local std::map<int, CDownloadDialog*> dialogs;
    return dialogs;
  }
  // A negative percentage means that the share is unknown. Then the amount stands in the text,
  // 2,345,678 bytes as "2.3 MB", and the bar stays at 0. The name is kept in file_ for tellLoss,
  // which gets no news.
  void tell(const DownloadNews& news) {
    const QString name = news.file.section('/', -1);
    const QString soFar = news.percent < 0
                              ? QString::number(news.received / 1'000'000.0, 'f', 1) + " MB"
                              : QString::number(news.percent) + "%";
    SetDlgItemText(textId, cstring(name + " (" + soFar + ")"));
    SendDlgItemMessage(progressId, PBM_SETPOS, static_cast<WPARAM>(std::max(0, news.percent)));
    file_ = name;
  }
  // It stays until the person has read it.
  void tellLoss() {
    // Once out of the map, the window no longer counts in runningDownloads and later news of this
    // number passes it by, while it stays on the screen. PostNcDestroy erases again, which does
    // nothing when the number is missing.
    open().erase(number_);
    postToScreen(cancel_);
    CRect text, bar;
    GetDlgItem(textId)->GetWindowRect(&text);
    GetDlgItem(progressId)->GetWindowRect(&bar);
    // The message takes the room of both the line and the bar. GetWindowRect gives screen
    // coordinates and MoveWindow wants those of the dialog, hence the conversion.
    text.UnionRect(&text, &bar);
    ScreenToClient(&text);
    GetDlgItem(progressId)->ShowWindow(SW_HIDE);
    GetDlgItem(textId)->MoveWindow(&text);
    SetDlgItemText(textId, cstring('"' + file_ +
                                   "\" could not be downloaded, because the connection was lost."));
    // The button keeps the number IDCANCEL, so Close still runs OnCancel, which posts cancel_
    // again and destroys the window.
    SetDlgItemText(IDCANCEL, "Close");
    SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  }

 protected:
  // Enter would otherwise reach the base class, which ends the dialog without destroying it.
  void OnOK() override {}
  void OnCancel() override {
    postToScreen(cancel_);
    DestroyWindow();
  }
  void PostNcDestroy() override {
    open().erase(number_);
    delete this;
  }

 private:
  // Where it hides little of the pages that are read meanwhile; several stand above each other.
  void placeInCorner(const RECT& room) {
    constexpr int margin = 24, mostInColumn = 5;
    CRect own;
    GetWindowRect(own);
    // A column holds five. The third window finds two others, so its top lies three heights and
    // the margin above the lower edge; the sixth gets 5 % 5 = 0 and starts at the bottom again.
    const int others = (static_cast<int>(open().size()) - 1) % mostInColumn;
    SetWindowPos(nullptr, room.right - own.Width() - margin,
                 room.bottom - margin - (others + 1) * own.Height(), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  }

  const int number_;
  const std::function<void()> cancel_;
  const DialogTemplate layout_;
  QString file_;
};

class CSourceWindow : public CDialog {
 public:
  CSourceWindow(const QString& title, const QString& source, CWnd* parent)
      : source_(cstring(source)),
        layout_(dialogOf({400, 260}, textOf(title),
                         {controlAt({0, 0, 400, 260}, "Edit", sourceId, "",
                                    ES_MULTILINE | ES_READONLY | ES_AUTOVSCROLL | ES_AUTOHSCROLL |
                                        WS_VSCROLL | WS_HSCROLL | WS_TABSTOP)})) {
    // The template is altered before CreateIndirect reads it, which is why layout_ is not const
    // here. The thick frame lets the person resize the window, and OnSize makes the text follow.
    layout_.style = (layout_.style & ~DS_MODALFRAME) | WS_THICKFRAME | WS_MAXIMIZEBOX;
    if (CreateIndirect(&layout_, parent)) ShowWindow(SW_SHOW);
  }

 protected:
  BOOL OnInitDialog() override {
    CDialog::OnInitDialog();
    // An edit field breaks lines at "\r\n" only. Reducing to "\n" first keeps a "\r\n" that is
    // already there from becoming "\r\r\n", so mixed endings come out alike.
    source_.Replace("\r\n", "\n");
    source_.Replace("\n", "\r\n");
    // The size is in tenths of a point, so 90 is 9 points. The edit field uses the font without
    // owning it, so font_ must live as long as the window.
    font_.CreatePointFont(90, "Courier New");
    CWnd* const edit = GetDlgItem(sourceId);
    edit->SetFont(&font_);
    // Zero stands for the largest limit the field allows, not for no text at all.
    edit->SendMessage(EM_LIMITTEXT, 0, 0);
    edit->SetWindowText(source_);
    edit->SetFocus();
    edit->SendMessage(EM_SETSEL, 0, 0);
    // FALSE tells that the focus is already set. With TRUE the dialog manager would set it by
    // itself, and an edit field reached that way has all its text marked.
    return FALSE;
  }
  void OnSize(UINT, int width, int height) override {
    // WM_SIZE can come before the edit field exists, hence the test.
    if (CWnd* const edit = GetDlgItem(sourceId)) edit->MoveWindow(0, 0, width, height);
  }
  // A read-only edit field is otherwise grey like a static text. The colour goes behind the
  // letters and the brush fills the rest. The brush belongs to the system and must not be deleted.
  HBRUSH OnCtlColor(CDC* context, CWnd*, UINT) override {
    context->SetBkColor(GetSysColor(COLOR_WINDOW));
    return GetSysColorBrush(COLOR_WINDOW);
  }
  void OnOK() override {}
  void OnCancel() override { DestroyWindow(); }
  void PostNcDestroy() override { delete this; }
  DECLARE_MESSAGE_MAP()

 private:
  CString source_;
  CFont font_;
  DialogTemplate layout_;
};

BEGIN_MESSAGE_MAP(CSourceWindow, CDialog)
ON_WM_CTLCOLOR()
ON_WM_SIZE()
END_MESSAGE_MAP()

}  // namespace

// A page may say more than a screen holds, and its buttons lie below.
static QString shortened(const QString& text) {
  constexpr int mostLines = 25, mostLetters = 1500;
  // The letters are limited first, then the lines: 30 short lines come out as the first 25 with an
  // ellipsis. Comparing the sizes shows whether either limit cut something off.
  const QString start = text.left(mostLetters).section('\n', 0, mostLines - 1);
  return start.size() < text.size() ? start + QChar(0x2026) : text;
}

namespace {

// Goes up the chain of owners. A window counts as owned by itself; reaching null means no.
bool isOwnedBy(HWND window, HWND owner) {
  while (window && window != owner) window = GetWindow(window, GW_OWNER);
  return window != nullptr;
}

// The windows of all programs that lie above the one of a page, without its own dialogs.
struct WindowsAbove {
  explicit WindowsAbove(HWND page) : root(GetAncestor(page, GA_ROOT)) {
    // EnumWindows goes from the top of the stacking order down, so what `note` sees before the
    // page's own top window lies above it. There it returns FALSE, which ends the walk.
    EnumWindows([](HWND window,
                   LPARAM self) { return reinterpret_cast<WindowsAbove*>(self)->note(window); },
                reinterpret_cast<LPARAM>(this));
  }
  BOOL note(HWND window) {
    if (window == root) return FALSE;
    CRect area;
    if (IsWindowVisible(window) && !IsIconic(window) && !isOwnedBy(window, root) &&
        GetWindowRect(window, &area))
      areas.push_back(area);
    return TRUE;
  }
  bool hide(CPoint place) const {
    return std::ranges::any_of(areas, [&](const CRect& each) { return each.PtInRect(place); });
  }

  const HWND root;
  std::vector<CRect> areas;
};

// Only a corner of it may look out, or nothing.
bool isCovered(HWND page) {
  // Tests the centres of an 8 by 8 grid: at a width of 800 they lie at 50, 150 and so on to 750.
  // Covered means more than 32 of the 64 points, so exactly half still counts as seen.
  constexpr int steps = 8;
  const WindowsAbove above(page);
  CRect area;
  GetWindowRect(page, &area);
  int hidden = 0;
  for (int row = 0; row < steps; ++row)
    for (int column = 0; column < steps; ++column)
      hidden += above.hide({area.left + area.Width() * (2 * column + 1) / (2 * steps),
                            area.top + area.Height() * (2 * row + 1) / (2 * steps)});
  return hidden > steps * steps / 2;
}

}  // namespace

bool isInFront(HWND page) {
  if (!IsWindowVisible(page) || isCovered(page)) return false;
  // Goes from the page up through its parents. A minimised one hides the page, and an MDI child
  // must be the one that its MDI client names as active.
  for (HWND each = page; each; each = GetParent(each)) {
    const bool isDocument =
        (GetWindowLong(each, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_MDICHILD)) != 0;
    if (IsIconic(each) ||
        (isDocument && HWND(SendMessage(GetParent(each), WM_MDIGETACTIVE, 0, 0)) != each))
      return false;
  }
  return true;
}

QString shownHost(const QString& host) {
  // briefAddress is given a whole address, so a scheme is lent to the host and cut off again. This
  // relies on the scheme coming back unchanged.
  const std::string scheme = "http://";
  return textOf(briefAddress(scheme + textOf(host)).substr(scheme.size()));
}

QString atSite(const QString& address) {
  const QUrl url(address.startsWith("blob:") ? address.mid(5) : address);
  // A data address has no host. It is named as unknown, so that the title does not look like that
  // of an address which simply has no site.
  if (url.scheme() == "data") return " at an unknown site";
  return url.host().isEmpty() ? QString() : " at " + shownHost(url.host(QUrl::FullyEncoded));
}

TalkAnswer talkFor(HWND window, Talk kind, const QString& from, const QString& given,
                   const QString& proposal) {
  const QString text = shortened(given);
  const std::string title = caption + textOf(atSite(from));
  if (kind == Talk::ask) {
    CQuestionDialog dialog(title, text, proposal, CWnd::FromHandle(window));
    // Braces evaluate from left to right, so the answer is read after the dialog has ended.
    return {dialog.DoModal() == IDOK, dialog.answer};
  }
  // A warning makes Cancel the default button, so a hasty Enter declines. A box with OK alone
  // returns IDOK even when it is closed with Escape, so `tell` counts as accepted.
  const UINT type = kind == Talk::tell
                        ? MB_OK | MB_ICONEXCLAMATION
                        : MB_OKCANCEL | MB_ICONQUESTION | (kind == Talk::warn ? MB_DEFBUTTON2 : 0);
  return {MessageBox(window, textOf(text).c_str(), title.c_str(), type) == IDOK, {}};
}

std::optional<SignIn> askSignIn(HWND window, const QString& server, const QString& realm) {
  CSignInDialog dialog(shownHost(server), realm, CWnd::FromHandle(window));
  return dialog.DoModal() == IDOK ? std::optional(dialog.given) : std::nullopt;
}

static QStringList askFolder(HWND window, const std::string& who) {
  const std::string text = who + " wants a folder with all files in it.";
  BROWSEINFO wish{window};
  wish.lpszTitle = text.c_str();
  wish.ulFlags = BIF_RETURNONLYFSDIRS;
  // The list belongs to the caller, who frees it with CoTaskMemFree. After Cancel it is null, and
  // unique_ptr then leaves the deleter out.
  const std::unique_ptr<ITEMIDLIST, void (*)(LPITEMIDLIST)> chosen(
      SHBrowseForFolder(&wish), [](LPITEMIDLIST list) { CoTaskMemFree(list); });
  char path[MAX_PATH] = "";
  // A shell folder without a path in the file system gives an empty list, just as Cancel does.
  if (!chosen || !SHGetPathFromIDList(chosen.get(), path) || !*path) return {};
  return {QString::fromStdString(hostPath(path))};
}

QStringList askFiles(HWND window, const QString& from, FileWish wish) {
  const std::string who = caption + textOf(atSite(from)), title = "Open - " + who;
  if (wish == FileWish::folder) return askFolder(window, who);
  const bool several = wish == FileWish::several;
  CFileDialog dialog(TRUE, nullptr, nullptr,
                     OFN_HIDEREADONLY | OFN_FILEMUSTEXIST | (several ? OFN_ALLOWMULTISELECT : 0),
                     "All Files (*.*)|*.*||", CWnd::FromHandle(window));
  // m_ofn keeps the bare pointer, so `title` must live until DoModal returns.
  dialog.m_ofn.lpstrTitle = title.c_str();
  if (dialog.DoModal() != IDOK) return {};
  QStringList files;
  // Works for one file as for several: GetNextPathName moves `position` on and makes it null after
  // the last.
  for (POSITION position = dialog.GetStartPosition(); position;)
    files << QString::fromStdString(hostPath(std::string(dialog.GetNextPathName(position))));
  return files;
}

QString askTarget(HWND window, const QString& from, const QString& name) {
  const QString site = atSite(from);
  const std::string title = textOf("Save As" + (site.isEmpty() ? site : " - File" + site));
  CFileDialog dialog(FALSE, nullptr, fileNameFrom(name), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                     "All Files (*.*)|*.*||", CWnd::FromHandle(window));
  dialog.m_ofn.lpstrInitialDir = downloadFolder;
  dialog.m_ofn.lpstrTitle = title.c_str();
  if (dialog.DoModal() != IDOK) return {};
  return QString::fromStdString(hostPath(std::string(dialog.GetPathName())));
}

std::optional<SaveChoice> askSaveAs(HWND window, QString title) {
  // fileNameFrom keeps just what follows the last slash, so "News 1/2" would shrink to "2".
  // Replaced first, it becomes "News 1_2".
  title.replace('/', '_').replace('\\', '_');  // it names no folders
  CFileDialog dialog(FALSE, "htm", fileNameFrom(title), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                     "Web Page, complete (*.htm;*.html)|*.htm;*.html|"
                     "Web Page, HTML only (*.htm;*.html)|*.htm;*.html|Text File (*.txt)|*.txt||",
                     CWnd::FromHandle(window));
  if (dialog.DoModal() != IDOK) return std::nullopt;
  // In the order of the filter's three entries, so both must change together. nFilterIndex counts
  // from 1: the second entry gives kinds[1], SaveAs::page. The clamp keeps the index within the
  // array.
  constexpr SaveAs kinds[] = {SaveAs::pageWithPictures, SaveAs::page, SaveAs::text};
  const DWORD type = std::clamp<DWORD>(dialog.m_ofn.nFilterIndex, 1, 3);
  return SaveChoice{QString::fromStdString(hostPath(std::string(dialog.GetPathName()))),
                    kinds[type - 1]};
}

void openInOtherProgram(HWND window, const QString& address) {
  const std::string text = textOf(address);
  if (openStrangersAddress(window, text)) return;
  MessageBox(window, ("There is no program for \"" + text + "\".").c_str(), caption,
             MB_OK | MB_ICONEXCLAMATION);
}

static void tellFailure(HWND window, const char* title, const QString& file, const char* what) {
  // The work may end after its window has gone; the message then has no owner. `what` brings its
  // own leading space.
  MessageBox(IsWindow(window) ? window : HWND(),
             ("\"" + textOf(file.section('/', -1)) + "\"" + what).c_str(), title,
             MB_OK | MB_ICONEXCLAMATION);
}

void tellNotSaved(HWND window, const QString& file) {
  tellFailure(window, "Save As", file, " could not be saved.");
}

void showDownload(HWND window, const DownloadNews& news) {
  if (news.state == DownloadNews::State::begun)
    return (new CDownloadDialog(window, news))->tell(news);
  auto& open = CDownloadDialog::open();
  const auto known = open.find(news.number);
  if (news.state == DownloadNews::State::running) {
    // News of a number that is not in the map is dropped, as when the person has closed its
    // window.
    if (known != open.end()) known->second->tell(news);
    return;
  }
  // Other states end the download. DestroyWindow erases the entry through PostNcDestroy, so
  // `known` must not be used afterwards. A failure is told even when its window was closed before.
  if (known != open.end()) known->second->DestroyWindow();
  if (news.state == DownloadNews::State::failed)
    tellFailure(window, "File Download", news.file,
                news.isDiskFull ? " could not be downloaded, because the disk is full."
                                : " could not be downloaded.");
}

int runningDownloads() { return static_cast<int>(CDownloadDialog::open().size()); }

void cancelDownloads() {
  // A copy, because each dialog erases itself from the real map while the loop runs. SendMessage
  // returns after OnCancel has done its work.
  const auto open = CDownloadDialog::open();
  for (const auto& [number, dialog] : open) dialog->SendMessage(WM_COMMAND, IDCANCEL);
}

void loseDownloads() {
  const auto open = CDownloadDialog::open();
  for (const auto& [number, dialog] : open) dialog->tellLoss();
}

void showFindDialog(HWND window, std::shared_ptr<DocumentOwner> page) {
  // A dialog that is already open is activated and keeps the page it was made with; the one passed
  // now is dropped.
  const auto known = CFindDialog::open().find(window);
  if (known != CFindDialog::open().end())
    known->second->SetActiveWindow();
  else
    new CFindDialog(window, std::move(page));
}

void showSourceWindow(HWND window, const QString& title, const QString& source) {
  // Entered in no map, so each call opens a further window.
  new CSourceWindow(title, source, CWnd::FromHandle(window));
}

}  // namespace platform::html
