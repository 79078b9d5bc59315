// The mail programs whose messages can be imported.
#pragma once

#include <memory>
#include <vector>

#include "platform/classlib/classlib.h"
#include "suite/interfaces/converter.h"
#include "suite/interfaces/mail_converter.h"

struct CMailConverterEntry {
  CString GetText() const { return CString(info.name) + " " + info.version; }
  // A new one for each use; null when it can't be made.
  CComPtr<IMailConverter> Create() const;

  CLSID clsid;
  ConverterInfo info;
  CString location;  // of the messages, once it was chosen
};
using CMailConverterList = std::vector<std::unique_ptr<CMailConverterEntry>>;

CMailConverterList findMailConverters();
// Whether one of them has messages where its program keeps them.
bool isMailThere();
