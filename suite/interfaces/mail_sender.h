// The class that sends a mail which a program of the suite has composed and stored in a file.
#pragma once

#include "platform/com/com.h"

struct IMailSender : IUnknown {
  static constexpr IID interfaceId = platform::guid("{85D8FC8B-BE7B-11D1-9B38-0060089F7CC9}");
  // A CComposeMail file; an empty name stands for the pending notice. 0: it was sent, and the file
  // is gone.
  [[nodiscard]] virtual HRESULT SendMail(const char* mailFile, int* status) = 0;
};

inline constexpr CLSID CLSID_MailSender = platform::guid("{85D8FC8C-BE7B-11D1-9B38-0060089F7CC9}");
