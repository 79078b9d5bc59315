// The kinds of windows that the component adds to the shell, and how they are opened.
#pragma once

#include "suite/postcore/mail_engine.h"
#include "suite/skinframe/skinframe.h"

// Opens nothing for a profile without mail.
class CpostviewTemplate : public CBaseMultiDocTemplate {
  DECLARE_DYNAMIC(CpostviewTemplate)
 public:
  using CBaseMultiDocTemplate::CBaseMultiDocTemplate;
  BOOL CanOpenDocument() override;
};

void addMailTemplates();

// The templates in the order in which they hear of events; those that are registered.
std::vector<CBaseMultiDocTemplate*> getMailTemplates();

// Brings the MailBox window to the front, or tells why there is none. True: it is there.
bool openMailboxWindow();
bool mayUseMail();  // False, and the user was told, when it is disabled for the profile
void ShowProfileOpenError(EOpenProfileResult result);
