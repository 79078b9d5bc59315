/*
 * Decides by a file's name whether the person is asked before it is opened or saved. The lines of
 * a list file are sorted into whole names, extensions and prefixes, and Matches compares a name
 * with all three without regard to case. ConfirmOpenAttachment reads the list anew each time it
 * needs it, so a changed file counts at once.
 */
#include "suite/postview/attach/attachment_filter_list.h"

#include "platform/kernel/letters.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postview/message/message_ids.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char section[] = "Mail", dontWarnEntry[] = "Don't warn on opening attachment";
constexpr int longestLine = 259;

CString defaultPath() {
  CString path;
  CPathParser::MakePath(path, GetProfileDir(CProfileReg::GetDefaultProfileName()),
                        "Attachment_Filters.dat");
  return path;
}

class CAttachmentWarningDlg : public CEDialog {
 public:
  explicit CAttachmentWarningDlg(CWnd* parent) : CEDialog(IDD_ATTACHMENT_WARNING, parent) {}
  BOOL IsDontWarnChecked() const { return m_bDontWarn; }

 protected:
  BOOL OnInitDialog() override {
    CEDialog::OnInitDialog();
    // Enter then presses Cancel unless the person moves on. Returning FALSE keeps the dialog
    // manager from setting the focus itself.
    GetDlgItem(IDCANCEL)->SetFocus();
    return FALSE;
  }
  void DoDataExchange(CDataExchange* exchange) override {
    CEDialog::DoDataExchange(exchange);
    DDX_Check(exchange, IDC_DONT_WARN_AGAIN, m_bDontWarn);
  }
  void OnCancel() override {
    UpdateData();
    CEDialog::OnCancel();
  }

 private:
  // An int, because DDX_Check takes a reference to one.
  int m_bDontWarn = FALSE;
};

bool contains(const CStringArray& texts, const CString& wanted) {
  for (int i = 0; i < texts.GetSize(); ++i)
    if (texts[i].CompareNoCase(wanted) == 0) return true;
  return false;
}

}  // namespace

CAttachmentFilterList::CAttachmentFilterList(const char* path) {
  CString text;
  try {
    text = readFileContent(path ? CString(path) : defaultPath());
  } catch (CFileException* failure) {
    // The framework throws its exceptions as pointers, which the catcher has to free with Delete.
    // The three arrays stay empty, so nothing matches.
    failure->Delete();
    return;
  }
  for (int begin = 0; begin < text.GetLength();) {
    const int found = text.Find('\n', begin);
    // The last line may lack its line feed and then ends with the text.
    const int end = found < 0 ? text.GetLength() : found;
    CString line = text.Mid(begin, end - begin);
    // A line of more than 259 characters is taken as several entries. The loop ends only because
    // each part holds at least one character.
    while (!line.IsEmpty()) {
      const CString part = cutToSize(line, longestLine);
      AddLine(part);
      line = line.Mid(part.GetLength());
    }
    begin = end + 1;
  }
}

void CAttachmentFilterList::AddLine(CString line) {
  if (line.Right(1) == "\r") line = line.Left(line.GetLength() - 1);
  const int length = line.GetLength();
  const BOOL isExtension = line.Left(1) == "*", isPrefix = !isExtension && line.Right(1) == "*";
  // With a star, two characters or fewer leave no text to compare, and an empty prefix would match
  // every name.
  if (length == 0 || ((isExtension || isPrefix) && length <= 2)) return;
  if (isExtension) {
    m_extensions.Add(line.Mid(2));
  } else if (isPrefix) {
    // Two characters go, the star and the one before it: "setup.*" becomes "setup".
    m_prefixes.Add(line.Left(length - 2));
  } else {
    m_names.Add(line);
  }
}

bool CAttachmentFilterList::Matches(const char* fileName) const {
  const CString name(fileName);
  if (contains(m_names, name)) return true;
  for (int i = 0; i < m_prefixes.GetSize(); ++i)
    if (name.Left(m_prefixes[i].GetLength()).CompareNoCase(m_prefixes[i]) == 0) return true;
  // Only the last dot counts, so "photo.jpg.exe" is looked up as "exe". A name without a dot has
  // no extension to match.
  const int dot = name.ReverseFind('.');
  return dot >= 0 && contains(m_extensions, name.Mid(dot + 1));
}

bool ConfirmOpenAttachment(const char* fileName, CWnd* parent) {
  CProfileReg settings;
  // The setting is tested first, so the list isn't read at all once warnings are off.
  if (settings.GetProfileInt(section, dontWarnEntry, 0) != 0 ||
      !CAttachmentFilterList().Matches(fileName))
    return true;
  CAttachmentWarningDlg dialog(parent);
  if (dialog.DoModal() != IDOK) return false;  // nor may the next one open unasked
  settings.WriteProfileInt(section, dontWarnEntry, static_cast<DWORD>(dialog.IsDontWarnChecked()));
  return true;
}
