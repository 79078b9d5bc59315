// What the documents of the mail client have in common.
#pragma once

#include "suite/skinframe/skinframe.h"

class CMailBaseDocument : public CBaseDocument {
  DECLARE_DYNAMIC(CMailBaseDocument)
 protected:
  CMailBaseDocument() { m_strHelpFile = "MAILBOX.HLP"; }
};
