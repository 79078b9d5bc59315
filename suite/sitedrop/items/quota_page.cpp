#include "suite/sitedrop/items/quota_page.h"

#include <bit>
#include <cstdlib>

#include "platform/internet/downloads.h"
#include "suite/basekit/basekit.h"

namespace {

struct Question {
  CString address;
  HWND window;
  UINT message;
};

UINT ask(void* given) {
  const std::unique_ptr<const Question> question(static_cast<Question*>(given));
  char folder[MAX_PATH] = "", path[MAX_PATH] = "";
  GetTempPath(sizeof folder, folder);
  if (!GetTempFileName(folder, "qva", 0, path)) return 1;
  WebSpaceQuota quota;
  if (URLDownloadToFile(nullptr, question->address, path, 0, nullptr) == S_OK) {
    try {
      quota = ParseQuotaPage(readFileContent(path));
    } catch (CFileException* exception) {
      exception->Delete();
    }
  }
  DeleteFile(path);
  PostMessage(question->window, question->message, std::bit_cast<WPARAM>(quota.quota),
              std::bit_cast<LPARAM>(quota.usage));
  return 0;
}

}  // namespace

void askForQuota(const CString& address, HWND window, UINT message) {
  auto question = std::make_unique<Question>(Question{address, window, message});
  if (AfxBeginThread(ask, question.get())) static_cast<void>(question.release());
}

WebSpaceQuota quotaOf(WPARAM wParam, LPARAM lParam) {
  return {std::bit_cast<double>(wParam), std::bit_cast<double>(lParam)};
}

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
