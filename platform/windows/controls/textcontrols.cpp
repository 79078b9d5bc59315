// Makes the classes of text and list controls known when the library is loaded.
#include "platform/windows/controls/combocontrol.h"
#include "platform/windows/controls/editbox.h"
#include "platform/windows/controls/listboxcontrol.h"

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
