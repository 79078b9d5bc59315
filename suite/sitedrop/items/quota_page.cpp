#include "suite/sitedrop/items/quota_page.h"

#include <cstdlib>

CString ExtractTemplateValue(CString page, CString pattern, CString tag) {
  for (CString* text : {&page, &pattern, &tag}) {
    text->Remove(' ');
    text->MakeUpper();
  }
  const int tagAt = pattern.Find(tag);
  if (tagAt < 0) return {};
  const CString before = pattern.Left(tagAt), after = pattern.Mid(tagAt + tag.GetLength());
  const int start = page.Find(before);
  if (start < 0) return {};
  const int valueAt = start + before.GetLength(), end = page.Find(after, valueAt);
  if (end < 0) return {};
  CString value = page.Mid(valueAt, end - valueAt);
  value.Remove(':');
  return value;
}

WebSpaceQuota ParseQuotaPage(const CString& page) {
  return {
      std::atof(ExtractTemplateValue(page, "Your disk quota is:  [QUOTA] megabytes", "[QUOTA]")),
      std::atof(ExtractTemplateValue(page, "Total: [USAGE] megabytes", "[USAGE]"))};
}
