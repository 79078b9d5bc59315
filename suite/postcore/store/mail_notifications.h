// What the mail engine tells windows, and in which order they hear it.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/messages/messages.h"

// Posted to the window that hands out the others.
inline constexpr UINT WM_MAIL_CONSUME = 13555;

// Folders; lParam is the folder's node, which stays the tree's, or its ID where marked so.
inline constexpr UINT WM_MAIL_FOLDER = 13624;
inline constexpr UINT WM_MAIL_BEGIN_CHILDREN = 13625;
inline constexpr UINT WM_MAIL_END_CHILDREN = 13626;
inline constexpr UINT WM_MAIL_NO_MORE_FOLDERS = 13627;
inline constexpr UINT WM_MAIL_INSERT_FOLDER = 13628;
inline constexpr UINT WM_MAIL_DELETE_SUBTREE = 13629;  // ID
inline constexpr UINT WM_MAIL_RENAME_FOLDER = 13630;
inline constexpr UINT WM_MAIL_FOLDER_COUNTS_CHANGED = 13643;  // ID

// Messages; lParam is a new TMessageKey, which the window deletes.
inline constexpr UINT WM_MAIL_INSERT_MESSAGE = 13633;
inline constexpr UINT WM_MAIL_DELETE_MESSAGE = 13634;
inline constexpr UINT WM_MAIL_MESSAGE_TYPE_CHANGED = 13635;        // wParam: the new type
inline constexpr UINT WM_MAIL_MESSAGE_READ_STATE_CHANGED = 13636;  // wParam: 1 unread, 0 read

// The end of an operation on several messages, for the window that asked for it.
inline constexpr UINT WM_MAIL_MOVE_MULTIPLE_DONE = 13644;
inline constexpr UINT WM_MAIL_COPY_MULTIPLE_DONE = 13645;
inline constexpr UINT WM_MAIL_MARK_MULTIPLE_DONE = 13646;
inline constexpr UINT WM_MAIL_DELETE_MULTIPLE_DONE = 13647;
inline constexpr UINT WM_MAIL_JUNK_MULTIPLE_DONE = 13648;
inline constexpr UINT WM_MAIL_UNJUNK_MULTIPLE_DONE = 13653;

// An opened message's attachments; lParam is the CAttachmentInfo, which stays the message's.
inline constexpr UINT WM_MAIL_ENUM_ATTACHMENT = 13637;
inline constexpr UINT WM_MAIL_ENUM_NO_MORE_ATTACHMENTS = 13638;

// Transfers.
inline constexpr UINT WM_MAIL_COMMUNICATION_STATE_CHANGED = 13639;
inline constexpr UINT WM_MAIL_NEW_MAIL = 13649;
inline constexpr UINT WM_MAIL_NEW_MAIL_AVAILABLE = 13650;
inline constexpr UINT WM_MAIL_NO_NEW_MAIL = 13651;
// Sent, not posted: the transfer waits for the answer.
inline constexpr UINT WM_MAIL_ASK_PASSWORD = 13652;   // lParam: account, server, answer
inline constexpr UINT WM_MAIL_SERVER_HEADER = 13654;  // wParam: a CMessageHeader, the window's now
inline constexpr UINT WM_MAIL_SERVER_HEADERS_DONE = 13655;  // wParam: not 0 when some are missing

// Persons of an address list; lParam is the person's ID.
inline constexpr UINT WM_MAIL_ADD_PERSON = 13640;
inline constexpr UINT WM_MAIL_EDIT_PERSON = 13641;
inline constexpr UINT WM_MAIL_DELETE_PERSON = 13642;

struct TMessageKey {
  DWORD m_dwFolderID;
  DWORD m_dwMessageID;
};

struct TWmMessage {
  HWND m_hWnd;
  UINT m_uMessage;
  WPARAM m_wParam;
  LPARAM m_lParam;
};

// The queue between the engine's threads and the windows. One window, the consumer, is woken when
// there is something and hands it out in bursts, so that a flood of news leaves room for the
// person's own doing. Without a consumer all waits.
class EXPORTED CWmProducer {
 public:
  CWmProducer() = default;
  ~CWmProducer();
  CWmProducer(const CWmProducer&) = delete;
  CWmProducer& operator=(const CWmProducer&) = delete;

  void SetWmConsumer(HWND window, UINT message);
  void SetProducerBurstRate(UINT rate);  // 0 counts as 1
  void ProduceMessage(HWND target, UINT message, WPARAM wParam, LPARAM lParam);
  void ConsumeMessages();

  // Takes back a notice that no window has heard yet. TRUE when there was one; its record is
  // deleted.
  BOOL CancelMessage(HWND target, UINT message, const TMessageKey& key);
  // The same for all notices with this lParam, whose object is about to go.
  void CancelMessages(LPARAM lParam);

 private:
  void WakeConsumer();
  TWmMessage RemoveAt(POSITION position);
  static void Discard(const TWmMessage& message);

  HWND m_hConsumer{};
  UINT m_uConsumeMessage = 0;
  UINT m_uBurstRate = 100;
  CList<TWmMessage, const TWmMessage&> m_lstMessages;
  int m_nInserted = 0;  // of them, WM_MAIL_INSERT_MESSAGE: usually none is there to take back
  CCriticalSection m_lock;
};
