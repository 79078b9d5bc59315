/*
 * Paints two lines about a message, sender and recipients on the first and subject on the second,
 * beside a button with a popup menu of the attachments. ShowHeader copies what is painted and
 * keeps the folder and message numbers; attachments are looked up when a menu or a save needs
 * them. CollectAttachments then opens the message through m_use and fills m_attachments with
 * pointers into it, so the list is emptied and m_use closed together. Whichever method opened the
 * message also closes it: OnAttachments for the commands of its menu, SaveAllAttachments when it
 * is called from elsewhere.
 */
#include "suite/postview/message/preview_header_bar.h"

#include "suite/postview/address/address_format.h"
#include "suite/postview/attach/attachment_files.h"
#include "suite/postview/attach/save_attachments_dialog.h"
#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/text_drawing.h"

// The button's click and the menu's choices reach this window as WM_COMMAND. The range entry sends
// a whole block of attachment ids to one handler and passes it the chosen id.
BEGIN_MESSAGE_MAP(CPreviewPaneHeaderBar, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_BN_CLICKED(buttonID, &CPreviewPaneHeaderBar::OnAttachments)
ON_COMMAND_RANGE(ID_FIRST_ATTACHMENT, ID_LAST_ATTACHMENT, &CPreviewPaneHeaderBar::OnOpenAttachment)
ON_COMMAND(ID_SAVE_ATTACHMENTS, &CPreviewPaneHeaderBar::SaveAllAttachments)
END_MESSAGE_MAP()

static constexpr int margin = 10, gap = 20, labelGap = 4;

CPreviewPaneHeaderBar::CPreviewPaneHeaderBar() {
  createGuiFont(m_font, FALSE);
  createGuiFont(m_boldFont, TRUE);
  m_nLineHeight = GetFontHeight(m_boldFont);
  // Two lines and 8 pixels to share out: with both fonts 13 high the bar is 34, and OnPaint puts
  // the first line at 4 and the second at 18.
  m_nHeight = 2 * GetFontHeight(m_font) + 8;
}

bool CPreviewPaneHeaderBar::Create(CWnd* parent) {
  const CString text(MAKEINTRESOURCE(IDS_ATTACHMENTS));
  if (!CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 0, 0), parent,
                    id) ||
      !m_button.Create(text, WS_CHILD | BS_PUSHBUTTON, CRect(0, 0, 0, 0), this, buttonID))
    return false;
  m_button.SetFont(&m_font);
  m_tip.Create(this);
  // The whole bar is one tool, whose text is filled in by ShowHeader.
  m_tip.AddTool(this, "");
  return true;
}

BOOL CPreviewPaneHeaderBar::PreTranslateMessage(MSG* message) {
  // The tip learns of the mouse through the messages relayed here; some may come before Create has
  // made it.
  if (m_tip.m_hWnd) m_tip.RelayEvent(message);
  return CWnd::PreTranslateMessage(message);
}

// ---- The message -------------------------------------------------------------------------------

void CPreviewPaneHeaderBar::ShowHeader(const CMessageInfo& message) {
  // A message without a sender leaves an empty address and an empty tip.
  m_from = message.m_pFrom ? *message.m_pFrom : TAddress();
  m_tip.UpdateTipText(message.m_pFrom ? getAddressTip(*message.m_pFrom) : CString(), this);
  m_strTo.Empty();
  for (POSITION position = message.m_lstTo.GetHeadPosition(); position;) {
    if (!m_strTo.IsEmpty()) m_strTo += "; ";
    m_strTo += getShownText(*message.m_lstTo.GetNext(position));
  }
  m_strSubject = message.m_strSubject;
  m_dwFolderID = message.m_dwFolderID;
  m_dwMessageID = message.m_dwMessageID;
  m_button.ShowWindow(message.m_bHasAttachments ? SW_SHOW : SW_HIDE);
  Invalidate();
}

void CPreviewPaneHeaderBar::ClearHeader() {
  // A bar that is empty already isn't painted again.
  if (m_dwMessageID == noMessage && getShownText(m_from).IsEmpty() && m_strSubject.IsEmpty())
    return;
  m_from = TAddress();
  m_tip.UpdateTipText("", this);
  m_strTo.Empty();
  m_strSubject.Empty();
  // This alone marks the bar as being without a message; the folder's number may stay, as it isn't
  // used without this one.
  m_dwMessageID = noMessage;
  m_button.ShowWindow(SW_HIDE);
  Invalidate();
}

// ---- Looks -------------------------------------------------------------------------------------

void CPreviewPaneHeaderBar::OnSize(UINT kind, int width, int height) {
  CWnd::OnSize(kind, width, height);
  // Creating the window can send WM_SIZE before the button exists.
  if (!m_button.m_hWnd) return;
  const int buttonWidth = GetTextWidth(m_font, CString(MAKEINTRESOURCE(IDS_ATTACHMENTS))) + 16;
  // With a line height of 13 and a bar of 34 the button is 23 high and begins at 5; in a very low
  // bar it shrinks to leave 2 pixels free.
  const int buttonHeight = std::min(m_nLineHeight + 10, height - 2);
  m_button.MoveWindow(width - margin - buttonWidth, (height - buttonHeight) / 2, buttonWidth,
                      buttonHeight);
  Invalidate();
}

BOOL CPreviewPaneHeaderBar::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, GetSysColor(COLOR_BTNFACE));
  context->Draw3dRect(&area, RGB(255, 255, 255), RGB(128, 128, 128));
  return TRUE;
}

// Draws each field as a bold label and its text, moving the left edge of its own copy of the line
// along. From 10, with a label 30 wide and a text 100 wide, the text begins at 44 and the next
// field at 164. A field without text loses its label too.
void CPreviewPaneHeaderBar::DrawFields(CDC& context, CRect line,
                                       std::initializer_list<TField> fields) {
  for (const TField& field : fields) {
    if (field.m_strText.IsEmpty() || line.left >= line.right) continue;
    const auto draw = [&](CFont& font, const CString& text) {
      context.SelectObject(&font);
      // The full width counts even where DrawText ends the text with an ellipsis, so after a cut
      // text the left edge lies past the right one and the fields behind it are skipped.
      const int width = context.GetTextExtent(text).cx;
      context.DrawText(text, &line, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
      line.left += width;
    };
    draw(m_boldFont, CString(MAKEINTRESOURCE(field.m_nLabelID)));
    line.left += labelGap;
    draw(m_font, field.m_strText);
    line.left += gap;
  }
}

void CPreviewPaneHeaderBar::OnPaint() {
  CPaintDC context(this);
  CRect area;
  GetClientRect(&area);
  area.left += margin;
  area.right -= margin;
  // Asks for the button's own style bit, since IsWindowVisible would also say no while a parent is
  // hidden.
  if (m_button.GetStyle() & WS_VISIBLE) {
    CRect button;
    m_button.GetWindowRect(&button);
    ScreenToClient(&button);
    area.right = button.left - 6;
  }
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(GetSysColor(COLOR_BTNTEXT));
  // DrawFields leaves its last font selected, so the earlier one is kept here and put back at the
  // end.
  CFont* const before = context.SelectObject(&m_font);
  const int top = std::max(1, (m_nHeight - 2 * m_nLineHeight) / 2);
  const CRect first(area.left, top, area.right, top + m_nLineHeight);
  CRect second = first;
  second.OffsetRect(0, m_nLineHeight + 1);
  // However long the sender's name is, some of the recipients shows.
  CRect from = first;
  // At a width of 500 the sender gets at most 300; without recipients it may use the whole line.
  if (!m_strTo.IsEmpty()) from.right = std::min(from.right, from.left + first.Width() * 3 / 5);
  const int label = GetTextWidth(m_boldFont, CString(MAKEINTRESOURCE(IDS_HEADER_FROM))) + labelGap;
  // getTrueText is handed a test that tells whether a text fits behind the label in the sender's
  // share.
  const CString sender = getTrueText(m_from, [&](const CString& text) {
    return label + GetTextWidth(m_font, text) <= from.Width();
  });
  DrawFields(context, from, {{IDS_HEADER_FROM, sender}});
  CRect to = first;
  // Adds up label, text and gap as DrawFields does, to begin where the sender ended. Without a
  // sender the recipients begin at the left edge.
  if (!sender.IsEmpty()) to.left += label + GetTextWidth(m_font, sender) + gap;
  DrawFields(context, to, {{IDS_HEADER_TO, m_strTo}});
  DrawFields(context, second, {{IDS_HEADER_SUBJECT, m_strSubject}});
  context.SelectObject(before);
}

// ---- Attachments -------------------------------------------------------------------------------

bool CPreviewPaneHeaderBar::CollectAttachments() {
  m_attachments.clear();
  // A false result can leave the message open, as when it holds nothing but HTML attachments, so
  // the callers close m_use in that case too.
  if (m_dwMessageID == noMessage || !m_use.Open(m_dwFolderID, m_dwMessageID)) return false;
  CAttachmentList attachments;
  GetMessageMgr().GetAttachmentsInMessage(m_dwFolderID, m_dwMessageID, attachments);
  for (POSITION position = attachments.GetHeadPosition(); position;) {
    CAttachmentInfo* const attachment = attachments.GetNext(position);
    if (!attachment->IsHTMLAttachment()) m_attachments.push_back(attachment);
  }
  return !m_attachments.empty();
}

// Asks the store, because m_attachments is filled only while a menu or a save runs.
int CPreviewPaneHeaderBar::GetAttachmentCount() const {
  return m_dwMessageID == noMessage
             ? 0
             : GetMessageMgr().GetAttachmentCount(m_dwFolderID, m_dwMessageID);
}

void CPreviewPaneHeaderBar::OnAttachments() {
  CMenu menu;
  menu.CreatePopupMenu();
  if (CollectAttachments()) {
    // The ids follow the order of m_attachments, so OnOpenAttachment finds the index by
    // subtraction: the third entry is ID_FIRST_ATTACHMENT + 2, index 2.
    UINT command = ID_FIRST_ATTACHMENT;
    for (const CAttachmentInfo* const attachment : m_attachments) {
      CString label = getAttachmentLabel(*attachment);
      // A single & in a menu would underline the next letter; doubled it shows as itself.
      label.Replace("&", "&&");
      menu.AppendMenu(MF_STRING, command++, label);
    }
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, ID_SAVE_ATTACHMENTS, CString(MAKEINTRESOURCE(IDS_SAVE_ATTACHMENTS)));
  } else {
    menu.AppendMenu(MF_STRING | MF_GRAYED, ID_NO_ATTACHMENTS,
                    CString(MAKEINTRESOURCE(IDS_NO_ATTACHMENTS)));
  }
  CRect button;
  m_button.GetWindowRect(&button);
  // The chosen command runs before the message is closed, whatever the preview shows by then.
  const auto command =
      static_cast<UINT>(::TrackPopupMenu(menu, TPM_RIGHTALIGN | TPM_RIGHTBUTTON | TPM_RETURNCMD,
                                         button.right, button.bottom, 0, m_hWnd, nullptr));
  // 0 means that the menu was dismissed. SendMessage returns when the handler is done, so the list
  // can be emptied right after it.
  if (command) SendMessage(WM_COMMAND, command);
  m_attachments.clear();
  m_use.Close();
}

void CPreviewPaneHeaderBar::OnOpenAttachment(UINT command) {
  const std::size_t index = command - ID_FIRST_ATTACHMENT;
  // Also ends a command that comes while the list is empty.
  if (index >= m_attachments.size()) return;
  CString folder = GetMyDocumentsFolder();
  askOpenOrSave({m_attachments[index]}, folder, this);
}

void CPreviewPaneHeaderBar::SaveAllAttachments() {
  // If the message is open, the command came from the menu of OnAttachments, which has filled the
  // list and closes the message itself. Otherwise it is opened here and closed below, even when
  // there was nothing to save.
  const BOOL wasOpen = m_use.IsOpen();
  if (wasOpen || CollectAttachments()) CSaveAttachmentsDlg(m_attachments, this).DoModal();
  if (wasOpen) return;
  m_attachments.clear();
  m_use.Close();
}
