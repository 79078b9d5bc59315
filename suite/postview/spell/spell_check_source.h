// What the spelling check asks the editor of a message. It doesn't know the editor itself.
#pragma once

#include "platform/windows/framework/framework.h"

class CSpellCheckPage;

class CSpellCheckSource {
 public:
  enum Kind { pageSource = 100, textSource = 101 };

  virtual ~CSpellCheckSource() = default;
  virtual void BeginCheck() = 0;
  virtual CWnd* GetNextTextWindow() = 0;  // null: there is none left
  virtual void EndCheck() = 0;
  virtual int GetSourceKind() = 0;
  virtual CSpellCheckPage* GetCheckedPage() = 0;  // null for a text
};
