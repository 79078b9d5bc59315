// Looks for a text in the subjects and bodies of a list's messages, without holding up the windows.
#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "suite/postcore/store/message_info.h"

// To the list: wParam is the search's number.
inline constexpr UINT WM_LIST_SEARCHED = 13575;

// Shared by the list and the thread that searches.
class CMessageSearch : public std::enable_shared_from_this<CMessageSearch> {
 public:
  struct TCandidate {
    DWORD m_dwMessageID;
    CString m_strSubject;
  };
  CMessageSearch(DWORD folder, CString text, std::vector<TCandidate> candidates);

  void Start(HWND window, WPARAM number);
  void Cancel() { m_bCancelled = true; }
  DWORD GetFound() const { return m_dwFound; }  // 0xFFFFFFFF: none

 private:
  bool IsIn(const CString& text) const;
  bool Matches(const TCandidate& candidate) const;
  std::optional<BOOL> PlainBodyMatches(DWORD message) const;
  BOOL BodyMatches(DWORD message) const;

  const DWORD m_dwFolderID;
  const std::string m_text;  // its key
  const std::vector<TCandidate> m_candidates;
  std::atomic<bool> m_bCancelled = false;
  DWORD m_dwFound = 0xFFFFFFFF;
};
