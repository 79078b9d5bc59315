// Makes the classes of text and list controls known when the library is loaded.
#include "platform/windows/controls/combo/combo_control.h"
#include "platform/windows/controls/edit/edit_box.h"
#include "platform/windows/controls/lists/list_box_control.h"

namespace platform {

static const bool registered = [] {
  registerEdit();
  registerRichEdit();
  registerListBox();
  registerComboBox();
  registerComboBoxEx();
  return true;
}();

}  // namespace platform
