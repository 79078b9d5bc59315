// Where the dialogs for files begin.
#pragma once

#include "platform/classlib/classlib.h"

CString GetMyDocumentsFolder();
CString getMyPicturesFolder();
