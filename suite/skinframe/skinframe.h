// The suite's windows: themes, skinned dialogs and controls, message boxes, documents and frames.
#pragma once

#include "suite/skinframe/button.h"
#include "suite/skinframe/button_bar.h"
#include "suite/skinframe/connection_dialog.h"
#include "suite/skinframe/dialog.h"
#include "suite/skinframe/dialog_frame.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/message_box.h"
#include "suite/skinframe/notify_dialog.h"
#include "suite/skinframe/option_dialogs.h"
#include "suite/skinframe/progress_bar.h"
#include "suite/skinframe/progress_client.h"
#include "suite/skinframe/setup_dialogs.h"
#include "suite/skinframe/tab_control.h"
#include "suite/skinframe/tab_page.h"
#include "suite/skinframe/theme_data.h"
#include "suite/skinframe/update_dialog.h"
