#pragma once

#include "suite/enrollwiz/pages/image_link_button.h"
#include "suite/enrollwiz/pages/wizard_page.h"

// Asks what the person wants, which decides the steps that follow.
class CMainMenuExPage : public CWizardPage {
  DECLARE_DYNCREATE(CMainMenuExPage)
 public:
  CMainMenuExPage() : CWizardPage(IDD_MAIN_MENU) {}
  void SetWizardButtons(int keep) override;
  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  BOOL OnInitDialog() override;
  BOOL OnEraseBkgnd(CDC* context) override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  void OnLink(UINT id);
  void OnNewMember();
  void OnCurrentMember();
  void OnAddMailbox();
  void OnReinstall();
  DECLARE_MESSAGE_MAP()

 private:
  void DecideReinstall(bool isInstalled);
  void ApplyScript(bool isInstalled);
  void Choose(UINT order);
  bool HangUpConnections();
  void OfferLegacyAccount();

  CImageLinkButton m_buttons[4];
  CEBitmap m_background;
  HACCEL m_letters;
  bool m_bUpgrades = false;
  UINT m_nChosen = 0;
};
