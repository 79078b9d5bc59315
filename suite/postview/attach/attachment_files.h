// What becomes of attachments that the person opens or saves. Of those that he is warned of and
// doesn't want, nothing.
#pragma once

#include <vector>

#include "suite/postcore/messages/attachment_info.h"
#include "suite/skinframe/skinframe.h"

using CChosenAttachments = std::vector<CAttachmentInfo*>;

// Where attachments went that are saved together. Several may have one name, and none takes the
// place of another: the second is "image (2).png".
class CSavedFiles {
 public:
  CString GetFreePath(const CString& folder, const CString& name) const;
  void Add(const CString& path) { m_paths.push_back(path); }

 private:
  std::vector<CString> m_paths;
};

// "picture.jpg (12 KB)"
CString getAttachmentLabel(const CAttachmentInfo& attachment);
DWORD getSizeInKB(const CAttachmentInfo& attachment);  // 1 or more

// Shows temporary copies in the programs for their kinds; none is ever run. Where that isn't
// possible it offers to save them instead. Saving begins in `saveFolder`, which follows the person.
void openAttachments(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent);
// Asks for a place for each; cancelling ends it.
void saveAttachmentsAs(const CChosenAttachments& attachments, CString& folder, CWnd* parent);
// Asks which of both.
void askOpenOrSave(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent);

// False, and the person knows: it couldn't be written.
bool saveAttachment(CAttachmentInfo& attachment, const CString& path, CWnd* parent);
