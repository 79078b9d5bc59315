// What becomes of attachments that the person opens or saves. Of those that he is warned of and
// doesn't want, nothing.
#pragma once

#include <vector>

#include "suite/postcore/messages/attachment_info.h"
#include "suite/skinframe/skinframe.h"

using CChosenAttachments = std::vector<CAttachmentInfo*>;

// "picture.jpg (12 KB)"
CString GetAttachmentLabel(const CAttachmentInfo& attachment);
DWORD GetSizeInKB(const CAttachmentInfo& attachment);  // 1 or more

// Shows temporary copies in the programs for their kinds; none is ever run. Where that isn't
// possible it offers to save them instead. Saving begins in `saveFolder`, which follows the person.
void OpenAttachments(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent);
// Asks for a place for each; cancelling ends it.
void SaveAttachmentsAs(const CChosenAttachments& attachments, CString& folder, CWnd* parent);
// Asks which of both.
void AskOpenOrSave(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent);

// FALSE, and the person knows: it couldn't be written.
BOOL SaveAttachment(CAttachmentInfo& attachment, const CString& path, CWnd* parent);
