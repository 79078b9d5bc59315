// Questions before something that people do often. Who says yes may want not to be asked again.
#pragma once

#include "suite/postprefs/mail.h"
#include "suite/skinframe/skinframe.h"

// The settings keep that it is to be asked no more.
bool confirmRepeated(CWnd* owner, const CString& question, BOOL (CMail::*isSettled)() const,
                     void (CMail::*settle)(BOOL));
bool confirmJunk(CWnd* owner, UINT question);  // into the junk mail, or back
