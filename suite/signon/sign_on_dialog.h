// The window in which a person signs on.
#pragma once

#include "suite/accessbook/accessbook.h"
#include "suite/basekit/programs/shell_lines.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/controls/hyperlink.h"
#include "suite/skinframe/dialogs/dialog.h"

// How the program was started, as far as the window is concerned.
struct SignOnWish {
  CString name;                // of a profile or a phone-book entry; empty: the default one
  BOOL signsOnItself = FALSE;  // the first time, without waiting for the user …
  BOOL canBeStopped = FALSE;   // … who may still press a key; else the window isn't seen
  BOOL isReconnect = FALSE;
  BOOL hasCommandLine = FALSE;  // then there are no tips and no new devices
  BOOL listsDevicesAnew = TRUE;
};

// Chooses profile, password, location and number, and connects. Entries of the system's phone book
// that aren't the suite's can be used too; they bring a user name and their own number.
class CProfileMgrDlg : public CEDialog {
 public:
  CProfileMgrDlg(const SignOnWish& wish, CImageList& images);

  static constexpr const char* windowTitle = basekit::signOnWindow;

  // Afterwards
  bool UsedSuiteProfile() const { return m_bUsedSuiteProfile; }
  const CProfile& GetProfile() const { return m_profile; }
  // The command lines of shells that were started meanwhile.
  const std::vector<CString>& GetShellLines() const { return m_shellLines; }

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnPaint() override;
  void OnTimer(UINT_PTR timer) override;
  LRESULT OnFirstIdle(WPARAM, LPARAM);
  LRESULT OnExitNow(WPARAM, LPARAM);
  LRESULT OnShellStarted(WPARAM, LPARAM);
  void OnCloseupProfiles() { m_bProfileClosedUp = TRUE; }
  void OnCloseupLocations() { m_bLocationClosedUp = TRUE; }
  void OnSelchangeProfiles();
  void OnSelchangeLocations();
  void OnPasswordEdited();
  void OnEnterNumber();
  void OnNumberClicked();
  void OnConfigure();
  void GoToPassword();
  void OnSignOn();  // sign_on_command.cpp
  DECLARE_MESSAGE_MAP()

 private:
  // --- Profiles
  void FillProfiles(const CString& select);
  void OnProfileChanged();
  void ShowSuiteProfile(const CProfile& profile);
  bool ShowPhoneBookEntry(const CString& name);
  void ShowUserNameRow(BOOL show);
  bool HandleDirtyProfile(const CString& name);  // False: the dialog ends
  void MakeProfile();
  void ManageProfiles(const CString& profile);
  bool EnsureProfilesExist();
  CString SelectedProfile() const;
  CString CurrentProfile() const;  // also while "* New Profile..." is being chosen
  bool IsLocked() const;           // the current profile may not change accounts and locations
  bool MayConfigure();             // asks for the password where somebody else is locked out

  // --- Locations and numbers
  // Without a location to select: the default one, or none when that is chosen.
  void FillLocations(const CString& select, BOOL withExtras);
  bool SelectLocation(const CString& name);                      // False: it isn't listed
  std::unique_ptr<CLocation> LoadLocation(const CString& name);  // null: it isn't to be listed
  bool HasDevice(const CString& name) const;
  CString LocationText(const CLocation& location) const;
  CLocation* SelectedLocation();  // null: offline
  CString SelectedLocationName();
  void ShowNumber(const CString& location);
  CString NumberOf(const CString& location, BOOL& isLink);
  void CheckNewDevices();

  // --- First idle time
  void ShowTip();
  bool WaitForUser();  // True: a key or a click

  // --- The sign-on (sign_on_command.cpp)
  static constexpr int offScreen = 10000;
  enum class Line { free, used, cancelled };
  bool CheckPassword(const CString& profile);
  bool OfferUpdate(const CString& profile);
  bool SaveOwnNumber(CLocation& location);  // False: it would dial another one
  Line CheckForActiveConnections(const CLocation& location);
  bool ConnectByNetwork(const CDevice& device);
  void Dial(const CString& profile, const CString& location);
  void Connected(const CString& entry, const CString& location);
  void DialFailed(class CConnectionDlg& dial, const CString& profile);
  void SaveDefaults();
  void LeaveScreen();
  void LetTryAgain();
  int Ask(UINT textId, const char* first, const char* second, UINT type, UINT buttonsId = 0,
          UINT checkId = 0);

  SignOnWish m_wish;
  CImageList& m_images;
  HICON m_hIcon;
  CComboBoxEx m_cboProfiles;
  CComboBoxEx m_cboLocations;
  CHyperLink m_lnkNumber;
  BOOL m_bSavePassword = FALSE;
  CString m_strPassword;
  CString m_strUser;
  CString m_strOwnNumber;
  BOOL m_bEnterNumber = FALSE;
  CProfile m_profile;
  BOOL m_bUsedSuiteProfile = FALSE;
  std::vector<CString> m_shellLines;

  int m_nProfile = 0;  // selected before
  int m_nLocation = 0;
  BOOL m_bProfileClosedUp = FALSE;  // by a choice from the open list
  BOOL m_bLocationClosedUp = FALSE;
  std::vector<std::unique_ptr<CLocation>> m_locations;  // of the box's items
  CArray<CDevice, CDevice&> m_devices;                  // those that are there
  std::vector<CString> m_keptLocations;                 // though their device is gone
};
