// How a message's row looks.
#include "suite/postview/mailbox/message_list_ctrl.h"
#include "suite/postview/widgets/text_drawing.h"

namespace {

// The values are places in the two image lists, so their order has to follow the order of the
// pictures there.
enum EMessageImage { imageUnread, imageRead, imageDraft, imageOutgoing };
enum EStateImage { imageNothing, imageAttachments };

// Whether a message is unread only counts for a received one. Drafts have their own picture, and
// every other type shares the outgoing one.
EMessageImage imageOf(const CMessageInfo& message) {
  if (message.m_eType == messageDraft) return imageDraft;
  if (message.m_eType != messageReceived) return imageOutgoing;
  return message.m_bUnread ? imageUnread : imageRead;
}

}  // namespace

void CMessageListCtrl::DrawItem(LPDRAWITEMSTRUCT item) {
  const int row = static_cast<int>(item->itemID);
  // GetMessage doesn't check its index, so a row past the end has to stop here.
  if (row >= GetItemCount()) return;
  const CMessageInfo& message = GetMessage(row);
  CDC& context = *CDC::FromHandle(item->hDC);
  const BOOL isSelected = (item->itemState & ODS_SELECTED) != 0;
  const BOOL isActive = isSelected && GetFocus() == this;
  const COLORREF ground = GetSysColor(isActive     ? COLOR_HIGHLIGHT
                                      : isSelected ? COLOR_GRADIENTINACTIVECAPTION
                                                   : COLOR_WINDOW);
  context.FillSolidRect(&item->rcItem, ground);
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(GetSysColor(isActive     ? COLOR_HIGHLIGHTTEXT
                                   : isSelected ? COLOR_BTNTEXT
                                                : COLOR_WINDOWTEXT));

  int x = item->rcItem.left;
  // Centres a picture 16 pixels high: in a row of 20 it starts 2 below the top.
  const int y = item->rcItem.top + (item->rcItem.bottom - item->rcItem.top - 16) / 2;
  const UINT style = isActive ? ILD_TRANSPARENT | ILD_BLEND50 : ILD_TRANSPARENT;
  // The grey clip would vanish in the highlight, so it is mixed with the colour of the text there.
  ImageList_DrawEx(m_stateImages, message.m_bHasAttachments ? imageAttachments : imageNothing,
                   item->hDC, x, y, 0, 0, CLR_NONE, GetSysColor(COLOR_HIGHLIGHTTEXT), style);
  m_messageImages.Draw(&context, imageOf(message), CPoint(x + 18, y), style);
  x += 36;

  // The context is borrowed, so its former font goes back in after the last cell.
  CFont* const before = context.SelectObject(message.m_bUnread ? &m_boldFont : &m_font);
  int left = item->rcItem.left;
  // Only the first column makes room for the pictures. With widths of 200 and 100 from 0, its cell
  // runs from 36 to 200 and the next from 200 to 300. If the first is narrower than 36, its cell
  // has no width and DrawCell leaves it out.
  for (int column = 0; column < m_header.GetItemCount(); ++column) {
    const int right = left + GetColumnWidth(column);
    DrawCell(context, CRect(column ? left : x, item->rcItem.top, right, item->rcItem.bottom),
             GetCellText(message, column));
    left = right;
  }
  context.SelectObject(before);
  if (item->itemState & ODS_FOCUS)
    context.DrawFocusRect(CRect(x, item->rcItem.top, item->rcItem.right, item->rcItem.bottom));
}

void CMessageListCtrl::DrawCell(CDC& context, CRect cell, const CString& text) const {
  cell.DeflateRect(2, 1, 4, 0);
  if (cell.Width() <= 0) return;
  // Measuring stops where a text can't fit any more.
  const CString shown = FitTextWithEllipsis(context, text.Left(cell.Width()), cell.Width());
  // Without DT_NOPREFIX an ampersand in a subject would vanish and underline the next character.
  context.DrawText(shown, cell, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}
