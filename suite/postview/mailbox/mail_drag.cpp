#include "suite/postview/mailbox/mail_drag.h"

namespace {

UINT formatOf(TDraggedMail::Kind kind) {
  static const UINT folderFormat = RegisterClipboardFormat("DRAGFORMAT_MAIL_FOLDER");
  static const UINT messagesFormat =
      RegisterClipboardFormat("DRAGFORMAT_MAIL_MESSAGES_FROM_MAILSTORE");
  return kind == TDraggedMail::folder ? folderFormat : messagesFormat;
}

// What travels is the address of the source's record.
TDraggedMail getDraggedMail(const COleDataObject& data) {
  for (const auto kind : {TDraggedMail::folder, TDraggedMail::messages}) {
    if (!data.IsDataAvailable(formatOf(kind))) continue;
    const HGLOBAL memory = data.GetGlobalData(formatOf(kind));
    if (!memory) continue;
    const TDraggedMail mail = **static_cast<const TDraggedMail* const*>(GlobalLock(memory));
    GlobalUnlock(memory);
    GlobalFree(memory);
    return mail;
  }
  return {};
}

}  // namespace

DROPEFFECT dragMail(const TDraggedMail& mail) {
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, sizeof(const TDraggedMail*));
  *static_cast<const TDraggedMail**>(GlobalLock(memory)) = &mail;
  GlobalUnlock(memory);
  COleDataSource source;
  source.CacheGlobalData(formatOf(mail.m_eKind), memory);
  return source.DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE);
}

// --- Targets ---

class CMailDropTarget::CAdapter : public COleDropTarget {
 public:
  explicit CAdapter(CMailDropTarget& owner) : m_owner(owner) {}

  DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override {
    return OnDragOver(window, data, keys, point);
  }
  DROPEFFECT OnDragOver(CWnd*, COleDataObject* data, DWORD keys, CPoint point) override {
    const TDraggedMail mail = getDraggedMail(*data);
    const BOOL copy = (keys & MK_CONTROL) != 0;
    if (mail.m_eKind == TDraggedMail::nothing || !m_owner.CanDrop(mail, copy, point))
      return DROPEFFECT_NONE;
    return copy ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
  }
  void OnDragLeave(CWnd*) override { m_owner.DragLeft(); }
  BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect, CPoint point) override {
    const TDraggedMail mail = getDraggedMail(*data);
    const BOOL copy = effect == DROPEFFECT_COPY;
    const BOOL isAllowed =
        mail.m_eKind != TDraggedMail::nothing && m_owner.CanDrop(mail, copy, point);
    if (isAllowed) m_owner.Drop(mail, copy, point);
    m_owner.DragLeft();
    return isAllowed;
  }

 private:
  CMailDropTarget& m_owner;
};

CMailDropTarget::CMailDropTarget() : m_pAdapter(std::make_unique<CAdapter>(*this)) {}
CMailDropTarget::~CMailDropTarget() = default;
bool CMailDropTarget::RegisterDropTarget(CWnd* window) { return m_pAdapter->Register(window); }
void CMailDropTarget::RevokeDropTarget() { m_pAdapter->Revoke(); }
