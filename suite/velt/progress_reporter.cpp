/*
 * Passes progress texts, questions and the final result to a COM object that runs in a process of
 * its own. Create comes first and needs COM to be initialised on the calling thread.
 */
#include "suite/velt/progress_reporter.h"

HRESULT CProgressReporter::Create(const std::optional<CLSID>& progressClass) {
  return progressClass ? CoCreateInstance(*progressClass, CLSCTX_LOCAL_SERVER, &m_progress) : S_OK;
}

void CProgressReporter::Report(const CString& text) {
  if (m_progress) m_progress->Update(CComBSTR(""), CComBSTR(text.view()), 0);
}

bool CProgressReporter::Show(const CString& message, DWORD flags) {
  // S_OK alone means yes; a failed call counts as no, just like a refusal.
  return !m_progress ||
         m_progress->Update(CComBSTR(message.view()), nullptr, static_cast<LONG>(flags)) == S_OK;
}

void CProgressReporter::Done(HRESULT result) {
  if (m_progress) m_progress->Done(progressRegistrationClient, result, nullptr, nullptr, 0, 0);
}

void CProgressReporter::Done(HRESULT result, const CString& error, UINT helpId) {
  if (!m_progress) return;
  m_progress->Done(progressRegistrationClient, result, CComBSTR(error.view()),
                   CComBSTR("QUORVANTA.HLP"), static_cast<LONG>(helpId), 0);
}
