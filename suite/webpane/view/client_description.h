// What the browser tells web servers about itself and the computer.
#pragma once

#include <array>

#include "platform/classlib/classlib.h"

// A base of the windows that show pages: each describes its own size. The provider's pages fit
// themselves to the words, which travel as 48 hexadecimal digits.
class CPSPHeader {
 public:
  void Refresh();  // the screen, the connection or the settings have changed
  void SetViewSize(int width, int height);

  CString GetText() const;
  CString BuildClientHeader() const;  // for requests that the browser itself makes
  CString BuildUserAgent() const;

 protected:
  CPSPHeader();
  ~CPSPHeader() = default;

 private:
  std::array<DWORD, 6> m_words{};  // the fourth and the sixth have no meaning any more
};
