// What the user wants to configure: profiles or locations.
#pragma once

#include "suite/basekit/media.h"
#include "suite/skinframe/controls/hyperlink.h"
#include "suite/skinframe/dialogs/dialog.h"

// A picture that is pressed like a button.
class CImageLinkButton : public CButton {
 public:
  explicit CImageLinkButton(UINT imageId) { m_image.LoadBitmap(imageId); }
  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  DECLARE_MESSAGE_MAP()

 private:
  CBitmap m_image;
};

// DoModal gives IDC_MANAGE_PROFILES, IDC_MANAGE_LOCATIONS or IDCANCEL.
class CConfigurationDlg : public CEDialog {
 public:
  explicit CConfigurationDlg(CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  BOOL PreTranslateMessage(MSG* message) override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnTimer(UINT_PTR timer) override;
  void OnDestroy() override;
  DECLARE_MESSAGE_MAP()

 private:
  void ShowTitle(CHyperLink& title, int id, UINT textId);
  void OpenClip();

  HACCEL m_hKeys;
  CImageLinkButton m_btnProfiles;
  CImageLinkButton m_btnLocations;
  CHyperLink m_lnkProfiles;
  CHyperLink m_lnkLocations;
  CMedia m_clip;
};

// DoModal gives IDC_UPDATE or IDCANCEL.
class CInvalidPasswordDlg : public CEDialog {
 public:
  CInvalidPasswordDlg(const CString& profile, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnUpdateAccount();
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strProfile;
};
