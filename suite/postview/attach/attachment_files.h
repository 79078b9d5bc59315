// What becomes of an attachment that the person opens or saves.
#pragma once

#include <vector>

#include "suite/postcore/attachment_info.h"
#include "suite/skinframe/skinframe.h"

// "picture.jpg (12 KB)"
CString GetAttachmentLabel(const CAttachmentInfo& attachment);
DWORD GetSizeInKB(const CAttachmentInfo& attachment);  // 1 or more

// Shows a temporary copy in the program for its kind of file; it is never run. FALSE: that wasn't
// possible and the person wants to save it instead.
BOOL OpenAttachment(CAttachmentInfo& attachment, CWnd* parent);
// Asks for a place, beginning in `folder`, which becomes that of the choice. FALSE: cancelled.
BOOL SaveAttachmentAs(CAttachmentInfo& attachment, CString& folder, CWnd* parent);
// Each of them; those that the person is warned of and doesn't want are left out.
void OpenAttachments(const std::vector<CAttachmentInfo*>& attachments, CString& saveFolder,
                     CWnd* parent);
void SaveAttachmentsAs(const std::vector<CAttachmentInfo*>& attachments, CString& folder,
                       CWnd* parent);
