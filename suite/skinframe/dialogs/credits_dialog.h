// The people behind the suite, as a movie.
#pragma once

#include "suite/skinframe/controls/shockwave_flash.h"
#include "suite/skinframe/dialogs/dialog.h"

// Opened by the about box, which is hidden meanwhile. "Close" with Ctrl plays the team's part
// again.
class CCreditDlg : public CEDialog {
 public:
  explicit CCreditDlg(CWnd* parent);

  void SetMovie(const CString& path) { m_strMovie = path; }
  void SetApplication(const CString& application);  // name and version, for the title
  void StartWithTeam() { m_bStartWithTeam = TRUE; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  CRect PlaceMovie();
  void PlayTeam();

  CShockwaveFlash m_wndMovie;
  BOOL m_bStartWithTeam = FALSE;
  CString m_strMovie;
};
