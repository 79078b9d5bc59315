// A dialog with its template in this library, handed out through the class library's base alone.
#include "platform/windows/framework/framework.h"

namespace {

class CGreeting : public CDialog {
 public:
  explicit CGreeting(CWnd* parent) : CDialog(129u, parent) {}
  BOOL OnInitDialog() override {
    CDialog::OnInitDialog();
    SetDlgItemText(1001, "from the library");
    return TRUE;
  }
  BOOL OnCommand(WPARAM, LPARAM) override {
    SetDlgItemText(1001, CString(MAKEINTRESOURCE(77)));
    return TRUE;
  }
  void PostNcDestroy() override { delete this; }
};

}  // namespace

extern "C" CDialog* NewPage(CWnd* parent) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  auto* const dialog = new CGreeting(parent);
  return dialog->Create(129u, parent) ? dialog : nullptr;
}
