// The registration client: signs subscribers up, fetches and changes their accounts, and downloads
// the provider's lists from its registration server. The computer must be on line already.
//
// The caller writes the account's profile to the standard archive (CProfile::SerializeEx), starts a
// transaction, waits for its thread while dispatching messages, takes the result, and reads the
// profile back. Orders come from the product list's archive.
#pragma once

#include "platform/com/com.h"

enum tagModeType : LONG {
  MT_NONE,
  MT_CREATE_ACCOUNT,
  MT_RETRIEVE_ACCOUNT,  // with the lists
  MT_RETRIEVE_ACCOUNT_NOLISTS,
  MT_UPDATE_ACCOUNT,  // with the lists
  MT_GET_PHONE_LIST,
  MT_GET_PREFERRED_PHONE_LIST,  // the access numbers near the user
  MT_GET_ALL_LISTS,
  MT_CREATE_MAILBOX,
  MT_GET_ALL_LISTS_MB,  // for a computer without a registration number of its own
  MT_NEXT,
  MT_FLAG_ENCRYPT = 0x10000000,  // added to one of the others: encipher the session
};

// What GetResult gives; other values are error numbers of the socket library.
enum VeltResult : LONG {
  veltDone = 0,
  veltCancelled = -1,  // or the connection was lost
  veltInternalFailure = -3,
  veltUnexpectedReply = -4,
  veltListFileFailure = -5,
  veltServerError = -6,
  veltNoEncryption = -7,  // the server refused it
};

// The server's word for the state of those who live where there are none. Saved profiles leave it
// out.
inline constexpr char noState[] = "XX";

struct IVelt : IDispatch {
  static constexpr IID interfaceId = platform::guid("{F88A5FCF-DACB-11D2-AED5-00105AC69454}");
  // Ends the transaction; its thread and result can still be asked for.
  virtual HRESULT Stop() = 0;
  // The array holds the class id of the caller's progress object (progress.h); null: none.
  virtual HRESULT Start(LONG action, SAFEARRAY* progressClass) = 0;
  // A handle that is signalled at the end. It stays the object's.
  virtual HRESULT GetThread(LONG* thread) = 0;
  virtual HRESULT GetResult(LONG* result) = 0;
};

inline constexpr CLSID CLSID_Velt = platform::guid("{F88A5FD0-DACB-11D2-AED5-00105AC69454}");
