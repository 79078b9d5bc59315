#include "suite/skinframe/frames/base_doc_template.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/skinframe/frames/base_document.h"
#include "suite/skinframe/frames/base_mdi_frame.h"
#include "suite/skinframe/shared_strings.h"

IMPLEMENT_DYNAMIC(CBaseMultiDocTemplate, CMultiDocTemplate)

CBaseMultiDocTemplate::CBaseMultiDocTemplate(UINT resourceId, CRuntimeClass* document,
                                             CRuntimeClass* frame, CRuntimeClass* view)
    : CMultiDocTemplate(resourceId, document, frame, view) {}

CDocument* CBaseMultiDocTemplate::GetFirstDocument() const {
  return m_docList.IsEmpty() ? nullptr : static_cast<CDocument*>(m_docList.GetHead());
}

// ---- Finding one -------------------------------------------------------------------------------

namespace {

template <class Condition>
CBaseMultiDocTemplate* findTemplate(const Condition& fits) {
  const CWinApp* const application = AfxGetApp();
  if (!application) return nullptr;
  for (POSITION position = application->GetFirstDocTemplatePosition(); position;) {
    auto* const kind =
        dynamic_cast<CBaseMultiDocTemplate*>(application->GetNextDocTemplate(position));
    if (kind && fits(*kind)) return kind;
  }
  return nullptr;
}

}  // namespace

CBaseMultiDocTemplate* CBaseMultiDocTemplate::GetDocTemplate(UINT resourceId) {
  return findTemplate(
      [=](const CBaseMultiDocTemplate& kind) { return kind.GetResourceID() == resourceId; });
}

CBaseMultiDocTemplate* CBaseMultiDocTemplate::GetDocTemplate(const char* name) {
  return findTemplate(
      [=](const CBaseMultiDocTemplate& kind) { return kind.m_strName.CompareNoCase(name) == 0; });
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CBaseMultiDocTemplate::IsLowOnSystemResources() {
  if (WindowsNT()) return FALSE;
  // The provider's own bridge to the 16-bit system; without it nothing is known.
  const HINSTANCE bridge = LoadLibrary("lowbridge.dll");
  if (!bridge) return FALSE;
  using FreeResources = UINT (*)(UINT kind);
  const auto freeResources =
      reinterpret_cast<FreeResources>(GetProcAddress(bridge, "OhGetFreeSystemResources32"));
  constexpr UINT systemResources = 0, lowPercentage = 15;
  const BOOL low = freeResources && freeResources(systemResources) < lowPercentage;
  FreeLibrary(bridge);
  return low;
}

BOOL CBaseMultiDocTemplate::IsLowOnDiskSpace(DWORD megabytes) {
  CString folder;
  GetModulePath(folder);
  if (folder.IsEmpty()) return FALSE;
  constexpr LONGLONG unknown = -1;
  LONGLONG freeKilobytes = unknown;
  GetDiskSpace(static_cast<unsigned char>(folder[0]), nullptr, &freeKilobytes);
  return freeKilobytes != unknown && freeKilobytes / 1024 < megabytes;
}

CDocument* CBaseMultiDocTemplate::OpenDocumentFile(LPCSTR path, BOOL makeVisible) {
  const auto goesOn = [](UINT question) {
    return EMessageBox(question, MB_YESNO | MB_ICONINFORMATION, question, nullptr) != IDNO;
  };
  constexpr DWORD neededMegabytes = 10;
  if (IsLowOnSystemResources() && !goesOn(IDS_LOW_ON_RESOURCES)) return nullptr;
  if (IsLowOnDiskSpace(neededMegabytes) && !goesOn(IDS_LOW_ON_DISK_SPACE)) return nullptr;
  if (!CanOpenDocument()) return nullptr;
  CDocument* const document = CMultiDocTemplate::OpenDocumentFile(path, makeVisible);
  auto* const main = dynamic_cast<CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (document && makeVisible && main && main->IsChildrenMaximized()) {
    CFrameWnd* const child = main->GetActiveFrame();
    if (child != main) main->MDIMaximize(child);
  }
  return document;
}

void CBaseMultiDocTemplate::InitialUpdateFrame(CFrameWnd* frame, CDocument* document,
                                               BOOL makeVisible) {
  if (auto* const known = dynamic_cast<CBaseDocument*>(document))
    known->InitialUpdateFrame(frame, makeVisible);
  CMultiDocTemplate::InitialUpdateFrame(frame, document, makeVisible);
  CBaseMDIFrameWnd::RefreshWindowMenu();
}

// ---- Application events ------------------------------------------------------------------------

namespace {

// In the order of their opening. What one does may close others.
template <class Event>
void tellAll(const CBaseMultiDocTemplate& kind, const Event& event) {
  const auto open = [&kind] {
    std::vector<CDocument*> documents;
    for (POSITION position = kind.GetFirstDocPosition(); position;)
      documents.push_back(kind.GetNextDoc(position));
    return documents;
  };
  for (CDocument* const document : open()) {
    if (std::ranges::count(open(), document) == 0) continue;
    if (auto* const known = dynamic_cast<CBaseDocument*>(document)) event(*known);
  }
}

// False as soon as one refuses.
bool askAll(const CBaseMultiDocTemplate& kind, BOOL (CBaseDocument::*question)()) {
  BOOL agreed = TRUE;
  tellAll(kind, [&](CBaseDocument& document) { agreed = agreed && (document.*question)(); });
  return agreed;
}

}  // namespace

BOOL CBaseMultiDocTemplate::CanDisconnectFromNetwork() {
  return askAll(*this, &CBaseDocument::CanDisconnectFromNetwork);
}
BOOL CBaseMultiDocTemplate::CanChangeProfile() {
  return askAll(*this, &CBaseDocument::CanChangeProfile);
}
BOOL CBaseMultiDocTemplate::CanExitApplication() {
  return askAll(*this, &CBaseDocument::CanExitApplication);
}
BOOL CBaseMultiDocTemplate::StopCurrentNetActivity() {
  return askAll(*this, &CBaseDocument::StopCurrentNetActivity);
}

BOOL CBaseMultiDocTemplate::PrepareToWorkOffline() {
  tellAll(*this, [](CBaseDocument& document) { document.PrepareToWorkOffline(); });
  return TRUE;
}
void CBaseMultiDocTemplate::LoadNewProfile(const char* profile) {
  tellAll(*this, [=](CBaseDocument& document) { document.LoadNewProfile(profile); });
}
void CBaseMultiDocTemplate::ConnectionEstablished() {
  tellAll(*this, [](CBaseDocument& document) { document.ConnectionEstablished(); });
}
void CBaseMultiDocTemplate::ConnectionTerminated() {
  tellAll(*this, [](CBaseDocument& document) { document.ConnectionTerminated(); });
}
void CBaseMultiDocTemplate::ConnectionVerified() {
  tellAll(*this, [](CBaseDocument& document) { document.ConnectionVerified(); });
}
void CBaseMultiDocTemplate::PaletteChanged(UINT message, HWND changer, HPALETTE palette) {
  tellAll(*this,
          [=](CBaseDocument& document) { document.PaletteChanged(message, changer, palette); });
}
void CBaseMultiDocTemplate::SettingChange(UINT flags, const char* section) {
  tellAll(*this, [=](CBaseDocument& document) { document.SettingChange(flags, section); });
}
