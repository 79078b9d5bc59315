#include "suite/skinframe/controls/slider.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/dialogs/dialog.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/dialogs/tab_page.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/theme_data.h"

BEGIN_MESSAGE_MAP(CESlider, CSliderCtrl)
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, &CESlider::OnCustomdraw)
END_MESSAGE_MAP()

namespace {
constexpr int thumbSize = 20;
}

void CESlider::Init(CWnd* parent, UINT id) {
  m_pParent = parent;
  m_nID = id;
  SubclassDlgItem(id, parent);
  m_nGround = FindGround();
}

CESlider::Ground CESlider::FindGround() const {
  for (HWND window = *m_pParent; window; window = ::GetParent(window)) {
    const CWnd* const object = CWnd::FromHandlePermanent(window);
    if (!object) continue;
    if (object->IsKindOf(RUNTIME_CLASS(CEDialog))) return onDialog;
    if (object->IsKindOf(RUNTIME_CLASS(CETabPage))) return onPage;
  }
  return onDialog;
}

CECtrlImg* CESlider::GetPicture() const {
  return CEButton::GetskinframeData()->GetImage(m_bHorizontal ? CECtrlImg::horizontalSlider
                                                              : CECtrlImg::verticalSlider);
}

// The picture begins with the thumb; the channel's three cells follow it.
void CESlider::PreSubclassWindow() {
  if (m_pParent && m_nID) {
    CRect window;
    GetWindowRect(&window);
    m_bHorizontal = window.Width() > window.Height();
    if (const CECtrlImg* const picture = GetPicture()) {
      m_rcCell[thumb] = CRect(0, 0, thumbSize, thumbSize);
      const int length =
          ((m_bHorizontal ? picture->GetWidth() : picture->GetHeight()) - thumbSize) / 3;
      const CSize size = m_bHorizontal ? CSize(length, thumbSize) : CSize(thumbSize, length);
      for (int cell = firstEnd; cell < cellCount; ++cell) {
        const int place = thumbSize + (cell - firstEnd) * length;
        m_rcCell[cell] = CRect(m_bHorizontal ? CPoint(place, 0) : CPoint(0, place), size);
      }
    }
  }
  CSliderCtrl::PreSubclassWindow();
}

void CESlider::OnCustomdraw(NMHDR* notice, LRESULT* result) {
  const auto* const draw = reinterpret_cast<NMCUSTOMDRAW*>(notice);
  *result = CDRF_DODEFAULT;
  if (draw->dwDrawStage == CDDS_PREPAINT) *result = CDRF_NOTIFYITEMDRAW;
  if (draw->dwDrawStage != CDDS_ITEMPREPAINT) return;
  *result = CDRF_SKIPDEFAULT;
  CDC& dc = *CDC::FromHandle(draw->hdc);
  if (draw->dwItemSpec == TBCD_CHANNEL) DrawChannel(dc);
  if (draw->dwItemSpec == TBCD_THUMB) DrawThumb(dc);
}

void CESlider::DrawThumb(CDC& dc) {
  CRect place;
  GetThumbRect(&place);
  if (CECtrlImg* const picture = GetPicture()) {
    CPoint corner = place.CenterPoint() - CSize(thumbSize / 2, thumbSize / 2);
    picture->DrawTransparent(dc, corner, m_rcCell[thumb], CEBitmap::cornerColor);
  }
  // The channel comes back where the thumb was.
  if (place != m_rcLastThumb) Invalidate(FALSE);
  m_rcLastThumb = place;
}

void CESlider::DrawChannel(CDC& dc) {
  CRect client, thumbPlace;
  GetClientRect(&client);
  GetThumbRect(&thumbPlace);
  if (CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame())
    dc.FillRect(&client, m_nGround == onPage ? frame->GetPageFaceBrush() : frame->GetFaceBrush());
  CECtrlImg* const picture = GetPicture();
  if (!picture) return;

  const auto along = [&](const CRect& rect) {
    return m_bHorizontal ? rect.Width() : rect.Height();
  };
  const int margin = along(thumbPlace) / 2, cell = along(m_rcCell[middle]);
  const int last = along(client) - cell - 2 * margin;
  const auto draw = [&](Cell part, int place) {
    CPoint corner = m_bHorizontal ? CPoint(place, 0) : CPoint(0, place);
    picture->DrawTransparent(dc, corner, m_rcCell[part], CEBitmap::cornerColor);
  };
  draw(firstEnd, margin);
  if (cell > 0)
    for (int place = margin + cell; place < last; place += cell) draw(middle, place);
  draw(lastEnd, last);
}
