// What the shell and other components call by name. All calls come on the shell's main thread.
#include "suite/browser/component.h"

#include "suite/basekit/basekit.h"
#include "suite/browser/component_registration.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postview/address/confirm_add_person_dialog.h"
#include "suite/postview/mailbox/mailbox_doc.h"
#include "suite/postview/message/mail_read_view.h"
#include "suite/postview/message/mail_write_view.h"
#include "suite/postview/message/plain_text_font.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_integration.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/module/mail_templates.h"
#include "suite/postview/print/print_queue.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/stopping.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/picture_ids.h"

namespace {

// --- Start ---

// Only a start for mail, or for nothing in particular, is the moment to ask.
bool wasStartedForMail() {
  // Without a program object the line counts as empty, which means yes.
  const CWinApp* const program = AfxGetApp();
  CString line = program ? program->m_lpCmdLine : "";
  line.MakeLower();
  if (line.IsEmpty() || CURL::IsMailTo(line) || line == "/f") return true;
  // These may stand anywhere in the line, in capitals or not, as it was made lower case above;
  // "/f" counts only as the whole line.
  for (const char* const option : {"/o:mailbox", "/o:mailread", "/o:mailwrite", "/o:600", "/o:602",
                                   "/o:603", "/o:604", "/o:605"})
    if (line.Find(option) >= 0) return true;
  return false;
}

// The names of attachments that a new profile warns of.
void ExtractAttachmentFilters() {
  CString path;
  CPathParser::MakePath(path, GetProfileDir(CProfileReg::GetDefaultProfileName()),
                        "Attachment_Filters.dat");
  // A file that is there already is left alone, so changes in it outlive the next start.
  if (!FileExists(path))
    CResourceUtil::Extract(MAKEINTRESOURCE(IDR_ATTACHMENT_FILTERS), "FILE", path, getMailModule());
}

// Takes off all quotes at both ends, not just one pair; quotes inside the text stay.
CString withoutQuotes(CString text) {
  text.TrimLeft('"');
  text.TrimRight('"');
  return text;
}

// --- Questions ---

// False at the first template that says no.
bool askTemplates(BOOL (CBaseMultiDocTemplate::*question)()) {
  return std::ranges::all_of(getMailTemplates(),
                             [question](auto* kind) { return (kind->*question)() != FALSE; });
}

bool canLeave(BOOL (CBaseMultiDocTemplate::*question)()) {
  // If AskStopMailCheck says no, nothing more is asked. Next comes waiting mail that can be sent
  // now: Yes starts the sending and, like Cancel, returns false, so the program stays open for the
  // transfer. No closes the letters as drafts and, if that works, allows leaving without asking
  // the templates. If it doesn't work, or there is nothing to send, the templates decide.
  if (!AskStopMailCheck()) return false;
  CMailCommunicator& communicator = GetMailCommunicator();
  if (GetMessageMgr().IsMailWaitingToBeSent() && communicator.CanSendNow()) {
    const int answer =
        AppMessageBox(AfxGetMainWnd(), IDS_SEND_OUTBOX_NOW, MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer == IDYES) communicator.SendNow();
    if (answer != IDNO) return false;
    if (GetMailFrameMgr().CloseLettersAsDrafts()) return true;
  }
  return askTemplates(question);
}

CMailboxDoc* getMailbox() {  // null while its window is closed
  CBaseMultiDocTemplate* const mailbox = CBaseMultiDocTemplate::GetDocTemplate(UINT{IDR_MAILBOX});
  // The cast leaves null as null, so a template without a document needs no test of its own.
  return mailbox ? dynamic_cast<CMailboxDoc*>(mailbox->GetFirstDocument()) : nullptr;
}

// Calls one method on the views of class View in all documents of a template. The cast passes over
// views of other classes in the same document. Without the template there is no first position, so
// the loop doesn't begin.
template <class View>
void tellViews(UINT kindID, void (View::*change)()) {
  CBaseMultiDocTemplate* const kind = CBaseMultiDocTemplate::GetDocTemplate(kindID);
  for (POSITION document = kind ? kind->GetFirstDocPosition() : nullptr; document;) {
    const CDocument& each = *kind->GetNextDoc(document);
    for (POSITION position = each.GetFirstViewPosition(); position;)
      if (auto* const view = dynamic_cast<View*>(each.GetNextView(position))) (view->*change)();
  }
}

}  // namespace

extern "C" {

BOOL SetDefaultMail(const char* program, const char* profile);

// --- Life ---

BOOL InitializeDocComponent(int) {
  CMailClient::Initialize();
  // The empty task merely makes the thread, which Run then keeps waiting for the first real one.
  getBackgroundWork().Start([] {});  // its thread is there before the web engine loads
  GetMessageMgr().SetConfirmAddPersonToAddressBookCallback(confirmAddPerson);
  const EOpenProfileResult result =
      GetMailEngine().OpenProfile(CProfileReg::GetDefaultProfileName());
  // The order of the conditions matters: the profile is asked for its setting only after it has
  // opened.
  if (result == profileOpened && wasStartedForMail() &&
      GetMailProfile().GetCheckDefaultMailClient()) {
    CheckDefaultMailClient();
  }
  ExtractAttachmentFilters();
  // TRUE even if the profile didn't open; ProcessCommandID asks for its state again and shows the
  // error when a message is to be written.
  return TRUE;
}

BOOL ShutdownDocComponent() {
  StopPrintQueueThread();  // it reads from the store
  // Returns when no thread of it is left, the waiting one included, so none of them can touch the
  // engine that is closed next.
  getBackgroundWork().Finish();
  GetMailEngine().CloseProfile();
  CMailClient::Uninitialize();
  return TRUE;
}

BOOL RegisterDocComponent() { return shell::registerDocComponent(mailComponent, "postview", 10); }
BOOL UnRegisterDocComponent() { return shell::unregisterDocComponent(mailComponent); }

// --- The shell's windows and menus ---

BOOL LoadDocTemplate() {
  addMailTemplates();
  return TRUE;
}

// Gives the shell six picture strips and up to three buttons. On FALSE the count is 0 and all six
// handles are null; on TRUE the bitmaps are left to the caller.
BOOL GetMainToolBarInfo(HBITMAP* largeHot, HBITMAP* largeNormal, HBITMAP* largeDisabled,
                        HBITMAP* smallHot, HBITMAP* smallNormal, HBITMAP* smallDisabled,
                        shell::ToolBarButton* buttons, int capacity, int* count, int* largeWidth,
                        int* largeHeight, int* smallWidth, int* smallHeight) {
  *count = 0;
  const std::pair<HBITMAP*, UINT> strips[] = {{largeHot, GetMainToolBarFirstBitmapID()},
                                              {largeNormal, GetMainToolBarSecondBitmapID()},
                                              {largeDisabled, GetMainToolBarThirdBitmapID()},
                                              {smallHot, GetMainToolBarSmallFirstBitmapID()},
                                              {smallNormal, GetMainToolBarSmallSecondBitmapID()},
                                              {smallDisabled, GetMainToolBarSmallThirdBitmapID()}};
  // Cleared before the first return, so that the caller doesn't take an old value for a bitmap.
  for (const auto& [bitmap, id] : strips) *bitmap = {};
  if (capacity <= 0) return FALSE;
  for (const auto& [bitmap, id] : strips)
    *bitmap = ::LoadBitmap(getMailModule(), MAKEINTRESOURCE(static_cast<int>(id)));
  // One missing strip gives up the rest: if the fifth fails to load, the other five are deleted
  // and set to null.
  if (!std::ranges::all_of(strips, [](const auto& strip) { return bool(*strip.first); })) {
    for (const auto& [bitmap, id] : strips)
      if (*bitmap) DeleteObject(std::exchange(*bitmap, {}));
    return FALSE;
  }
  CMailFolderTree& folders = GetMailFolderTree();
  const BOOL hasNewMail = folders.GetUnreadMessageCount(folders.GetInboxFolderID()) > 0;
  // Both mailbox buttons are handed over, but just one has its last flag set: the first with 3
  // unread messages in the inbox, the second with 0.
  const shell::ToolBarButton own[] = {
      {0, ID_MAILBOX_WITH_NEW_MAIL, IDS_MAILBOX_NAME, 0, hasNewMail},
      {1, ID_MAILBOX_WITHOUT_NEW_MAIL, IDS_MAILBOX_NAME, 0, !hasNewMail},
      {2, ID_NEW_MESSAGE, IDS_WRITE_MAIL_NAME, 0, TRUE}};
  *count = std::min(capacity, static_cast<int>(std::size(own)));
  // A capacity of 2 takes the two mailbox buttons and drops the one for writing.
  std::copy_n(own, *count, buttons);
  *largeWidth = *smallWidth = 34;
  *largeHeight = 24;
  *smallHeight = 16;
  return TRUE;
}

BOOL ModifyStaticMenu(HMENU mainMenu) {
  // Says where an item goes: into a popup of the main menu or, unless inner is 0, into a popup
  // inside that one.
  const struct {
    UINT popup;
    UINT inner;  // a popup in it, or 0
    UINT text;
    UINT command;
  } items[] = {{IDS_MENU_FILE, IDS_MENU_NEW, IDS_MAIL_MESSAGE, ID_NEW_MESSAGE},
               {IDS_MENU_FILE, IDS_MENU_IMPORT, IDS_IMPORT_ADDRESS_BOOK, ID_IMPORT_ADDRESS_BOOK},
               {IDS_MENU_FILE, IDS_MENU_IMPORT, IDS_MESSAGES, ID_IMPORT_MESSAGES},
               {IDS_MENU_TOOLS, 0, IDS_MAILBOX, ID_OPEN_MAILBOX},
               {IDS_MENU_TOOLS, 0, IDS_MAIL_MESSAGE, ID_NEW_MESSAGE}};
  // Popups are found by their text, so these resource strings have to match the wording of the
  // shell's menu.
  const auto find = [](HMENU menu, UINT textID) {
    CEMenu finder;
    finder.Attach(menu);
    const CMenu* const popup = finder.FindSubMenu(LoadResourceString(textID));
    // Has to come before finder ends, as the destructor of a CMenu destroys the menu still
    // attached to it, here the shell's.
    finder.Detach();
    return popup ? popup->m_hMenu : HMENU();
  };
  for (const auto& item : items) {
    HMENU popup = find(mainMenu, item.popup);
    if (popup && item.inner) popup = find(popup, item.inner);
    // An item whose popup isn't found is left out; the others are still added.
    if (popup) ::AppendMenu(popup, MF_STRING, item.command, LoadResourceString(item.text));
  }
  return TRUE;
}

// --- Commands ---

BOOL OpenMailbox() { return openMailboxWindow(); }

BOOL ProcessCommandID(UINT command) {
  switch (command) {
    case ID_MAILBOX_WITH_NEW_MAIL:
    case ID_MAILBOX_WITHOUT_NEW_MAIL:
      return openMailboxWindow();
    case ID_NEW_MESSAGE: {
      // A letter needs an open profile. Without one the person is shown why, and the shell gets
      // FALSE.
      const EOpenProfileResult result = GetMailEngine().ProfileIsOpen();
      if (result == profileOpened)
        return GetMailFrameMgr().NewMessage("", "", "", "", "") != nullptr;
      ShowProfileOpenError(result);
      return FALSE;
    }
    case ID_IMPORT_ADDRESS_BOOK:
      ImportAddressBook();
      return TRUE;
    case ID_EXPORT_ADDRESS_BOOK:
      ExportAddressBook();
      return TRUE;
    case ID_IMPORT_MESSAGES:
      ImportMail();
      return TRUE;
    default:
      return FALSE;
  }
}

BOOL UpdateCommandUIComponent(CCmdUI* item, UINT command) {
  // This compares numbers, so any command whose id lies between these two is switched here; a new
  // id in that range would be too.
  if (command < ID_OPEN_MAILBOX || command > ID_NEW_MESSAGE) return FALSE;
  item->Enable(!GetMailProfile().GetRestrictEmail());
  return TRUE;
}

BOOL ProcessCommandLineArgument(char* argument) {
  // The kinds are tried in turn and the first that fits is taken. The test for files gets the
  // argument as it came, quotes included, the other two get it without them.
  const CString text = withoutQuotes(argument);
  BOOL isOpened = FALSE;
  if (IsMailtoArgument(text)) {
    OpenMailtoArgument(text);
    isOpened = TRUE;
  } else if (IsFilesArgument(argument)) {
    isOpened = OpenFilesArgument(argument);
  } else if (IsEmlArgument(text)) {
    isOpened = OpenEmlArgument(text);
  }
  CString lower = text;
  lower.MakeLower();
  CMailCommunicator& communicator = GetMailCommunicator();
  // A mail check can be asked for beside any of these kinds, in capitals or not. It needs
  // unrestricted mail, a connection and no transfer under way, and it doesn't turn the result to
  // TRUE.
  if (lower.Find("/checkmail") >= 0 && !GetMailProfile().GetRestrictEmail() &&
      communicator.IsConnectedToInternet() && !communicator.IsCommunicating()) {
    communicator.ReceiveNow(FALSE, FALSE);
  }
  return isOpened;
}

BOOL HandleDDECommand(char* command) {
  char argument[2048] = "";
  // The buffer's size goes along, so that the parser can keep within the 2048 bytes.
  if (!CStringParser::GetDDEOpenCommand(command, argument, sizeof argument)) return FALSE;
  const CString text = withoutQuotes(argument);
  // Of the kinds that a command line may hold, mailto alone is taken here.
  if (!IsMailtoArgument(text)) return FALSE;
  OpenMailtoArgument(text);
  return TRUE;
}

// For the browser, which mails pages and links.
BOOL OpenMailDocument(const char* to, const char* subject, const char* body) {
  // The last two arguments of NewMessage are the body as plain text and as HTML; one is filled and
  // the other stays empty. A format of 0 means HTML, for which the text is converted first.
  const BOOL isPlainText = GetMailProfile().GetWriteMessgeFormat() != 0;
  GetMailFrameMgr().NewMessage(to, "", subject, isPlainText ? CString(body) : CString(),
                               isPlainText ? CString() : TextToHTMLDocument(body));
  return TRUE;
}

// --- Questions ---

BOOL CanExitApplication() { return canLeave(&CBaseMultiDocTemplate::CanExitApplication); }
// The mail check and waiting mail are asked about just as before an exit; what differs is the
// question to the templates.
BOOL CanChangeProfile() { return canLeave(&CBaseMultiDocTemplate::CanChangeProfile); }

// Unlike in canLeave, nothing hangs on the result.
void KeepUnfinishedWork() { GetMailFrameMgr().CloseLettersAsDrafts(); }

// At the end of the host's session nobody may have been asked.
void PrepareToExitApplication() {
  GetMailFrameMgr().KeepLetters();
  if (CMailboxDoc* const mailbox = getMailbox()) mailbox->AskNothing();
}

BOOL CanDisconnectFromNetwork() {
  // The templates aren't asked if AskStopMailCheck says no.
  return AskStopMailCheck() && askTemplates(&CBaseMultiDocTemplate::CanDisconnectFromNetwork);
}

// No transfer begins any more until the shell tells how the connection is.
BOOL StopCurrentNetActivity() {
  stopTransfer();
  // Lasts until ConnectionVerified or ConnectionTerminated enables it again.
  GetMailCommunicator().DisableCommunication();
  return askTemplates(&CBaseMultiDocTemplate::StopCurrentNetActivity);
}

// --- News ---

void ConnectionEstablished() {
  // Comes first, so that the sending and the templates below find the connection marked as there.
  GetMailCommunicator().SetConnectedState(TRUE);
  // What was written without a connection, as its writer was told.
  if (GetMessageMgr().IsMailWaitingToBeSent()) GetMailCommunicator().SendWhenAvailable();
  for (auto* const kind : getMailTemplates()) kind->ConnectionEstablished();
}

// The servers of a transfer that runs would be waited for in vain.
void ConnectionTerminated() {
  GetMailCommunicator().SetConnectedState(FALSE);
  GetMailCommunicator().CancelCommunication();
  // Lifts the block that StopCurrentNetActivity may have set. By now the state is disconnected and
  // the running transfer cancelled.
  GetMailCommunicator().EnableCommunication();
  for (auto* const kind : getMailTemplates()) kind->ConnectionTerminated();
}

void ConnectionVerified() {
  // Enabled before the templates hear of it, so that they can begin transfers in answer.
  GetMailCommunicator().EnableCommunication();
  for (auto* const kind : getMailTemplates()) kind->ConnectionVerified();
}

EOpenProfileResult LoadNewProfile(const char* profile) {
  // The templates are told while the old profile is still open. Background work may use the
  // engine, so it has to end before the profile is closed.
  for (auto* const kind : getMailTemplates()) kind->LoadNewProfile(profile);
  getBackgroundWork().Finish();
  GetMailEngine().CloseProfile();
  const EOpenProfileResult result = GetMailEngine().OpenProfile(profile);
  // Runs whether or not the new profile opened; the shell learns of a failure from the result.
  GetMailFrameMgr().EnterProfile();
  return result;
}

// 3: another mail client was chosen, which the shell heeds when it starts next.
LONG NotifyCfgChange(const char*) {
  // Read before the reload, since both are compared with the new settings afterwards.
  const CString before = GetMailProfile().GetClient(), styleBefore = getPlainTextStyle();
  GetMailEngine().ReloadProfile();
  // Else each stays where it is read.
  if (getPlainTextStyle() != styleBefore) tellViews(IDR_READ_MAIL, &CMailReadView::ShowBody);
  // Done without comparing, unlike for the read views, which show their body anew only if the
  // style changed.
  tellViews(IDR_WRITE_MAIL, &CMailWriteView::ApplyFont);
  if (CMailboxDoc* const mailbox = getMailbox()) mailbox->OnSettingsChanged();
  // Saving the settings with the same client as before gives 0.
  return GetMailProfile().GetClient() != before && IsBrambleRunning() ? 3 : 0;
}

}  // extern "C"
