#include "suite/mfcplus/runtime_class.h"

BOOL IsDynamicallyDerivedFrom(CRuntimeClass* cls, CRuntimeClass* base) {
  if (!base) return FALSE;
  const CString wanted = base->m_lpszClassName;
  for (; cls; cls = cls->m_pBaseClass) {
    if (wanted.CompareNoCase(cls->m_lpszClassName) == 0) return TRUE;
  }
  return FALSE;
}
