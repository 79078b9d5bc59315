#include "suite/postview/print/print_document.h"

#include <memory>

#include "platform/markup/character_references.h"
#include "suite/postcore/text/quoted_page.h"
#include "suite/postview/address/address_format.h"
#include "suite/postview/message/body_page.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/date_text.h"

namespace {

// What the sender chose mustn't become part of the page.
CString escaped(const CString& text) { return CString(platform::markup::escaped(text.view())); }

CString joinAddresses(const CMailAddressList& addresses) {
  CString text;
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    if (!text.IsEmpty()) text += "; ";
    text += getShownText(*addresses.GetNext(position));
  }
  return text;
}

CString makeRow(UINT labelID, const CString& value) {
  CString row;
  row.Format(CString(MAKEINTRESOURCE(IDS_PRINT_ROW)), CString(MAKEINTRESOURCE(labelID)).GetString(),
             escaped(value).GetString());
  return row;
}

CString buildHeaderTable(const CMessageInfo& message) {
  CString table(MAKEINTRESOURCE(IDS_PRINT_TABLE));
  if (message.m_pFrom) table += makeRow(IDS_HEADER_FROM, getTrueText(*message.m_pFrom));
  const struct {
    UINT label;
    const CMailAddressList& addresses;
  } lists[] = {{IDS_HEADER_TO, message.m_lstTo},
               {IDS_HEADER_CC, message.m_lstCc},
               {IDS_HEADER_BCC, message.m_lstBcc}};
  for (const auto& list : lists)
    if (!list.addresses.IsEmpty()) table += makeRow(list.label, joinAddresses(list.addresses));
  const COleDateTime* const date =
      message.m_eType == messageReceived ? message.GetFirstValidDate() : &message.m_odtAdded;
  table += makeRow(IDS_HEADER_DATE,
                   FormatDateTimeAsLocal(date ? *date : message.m_odtAdded, TRUE, TRUE));
  table += makeRow(IDS_HEADER_SUBJECT, message.m_strSubject);
  return table + CString(MAKEINTRESOURCE(IDS_PRINT_TABLE_END));
}

// The printer's list of jobs shows the first title. The mail may have one of its own.
CString withTitle(CString page, const CString& title) {
  page.TrimLeft();
  const int begin = page.Left(9).CompareNoCase("<!DOCTYPE") == 0 ? page.Find('>') + 1 : 0;
  return page.Left(begin) + "<title>" + escaped(title) + "</title>" + page.Mid(begin);
}

}  // namespace

CString buildPrintDocument(const CMessageUse& message) {
  CMessageMgr& messages = GetMessageMgr();
  const DWORD folder = message.GetFolderID(), id = message.GetMessageID();
  CMessageInfo* found = nullptr;
  messages.GetMessageInfo(folder, id, found);
  const std::unique_ptr<CMessageInfo> info(found);
  const CString header = info ? buildHeaderTable(*info) : CString();
  // What stands above a stranger's page tells who wrote it.
  const BOOL isStrangers = messages.GetMessageBodyType(folder, id) == bodyIsHTML;
  const CString body = getBodyPage(message);
  const CString page = isStrangers ? withFittingPictures(quotePage(body, header, CString()))
                                   : insertIntoPage(body, header);
  return info ? withTitle(page, info->m_strSubject) : page;
}
