#pragma once

#include "suite/accessbook/location.h"
#include "suite/dialprefs/location_dialog.h"
#include "suite/dialprefs/resource.h"

// A page that edits its dialog's location in place.
class CLocationPage : public CETabPage {
 public:
  // A wizard may be a step of a larger sequence.
  enum Mode : int { inProperties = 0, inWizard = 1, inSequence = 2 };

  explicit CLocationPage(UINT templateId);

  virtual BOOL IsPageComplete() { return TRUE; }  // asked before a wizard finishes
  virtual void SetLocation(CLocation* location, int mode);
  virtual CLocation* GetLocation() { return m_pLocation; }

 protected:
  BOOL OnInitDialog() override;

  // Its clip begins when the page is first shown.
  void PlayMedia();
  void PlayMedia(const char* place);
  CLocationDialog* GetLocationDialog();
  CLocation& Location() { return *m_pLocation; }
  CFont& GetBoldFont();
  CString GetText(int id) const;  // without blanks around it
  void Enable(std::initializer_list<int> controls, bool enable);
  void Show(std::initializer_list<int> controls, bool show);
  bool IsChecked(int id) const { return IsDlgButtonChecked(id) != 0; }
  // Tells what is wrong; then the control has the focus, its text selected.
  bool Refuse(UINT textId, int controlId, UINT icon = MB_ICONINFORMATION);
  // False, and the user was told, when that fails.
  [[nodiscard]] bool SaveLocation();
  // Whether the area code can be one of this country; otherwise the user was told.
  bool IsAreaCodeValid(DWORD countryId);

  CLocation* m_pLocation = nullptr;  // the dialog's
  int m_nMode = inProperties;
  CString m_strMediaPlace;

 private:
  BOOL m_bPlayed = FALSE;
};
