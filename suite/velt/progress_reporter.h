// The way to the progress object of the program that started the transaction.
#pragma once

#include <optional>

#include "platform/classlib/classlib.h"
#include "suite/interfaces/progress.h"

// Without a class there is nobody to tell anything; questions then count as answered with yes.
class CProgressReporter {
 public:
  HRESULT Create(const std::optional<CLSID>& progressClass);

  void Report(const CString& text);
  // The answer, if it is a question.
  bool Show(const CString& message, DWORD flags);
  void Done(HRESULT result);
  void Done(HRESULT result, const CString& error, UINT helpId);

 private:
  CComPtr<IProgress> m_progress;
};
