// The pictures that a message's HTML body shows while it is written. They lie in a folder of their
// own, and the body names them without a folder; the mail store keeps them with the message.
#pragma once

#include <map>
#include <utility>

#include "suite/postcore/messages/temp_file_creator.h"

class CBodyPictures {
 public:
  CBodyPictures() = default;
  ~CBodyPictures();
  CBodyPictures(const CBodyPictures&) = delete;
  CBodyPictures& operator=(const CBodyPictures&) = delete;

  static bool IsPictureFile(const CString& path);

  const CString& GetFolder();  // made at its first use
  // Copies the file here. How the body names it; empty when it can't be read.
  CString Take(const CString& path);
  DWORD GetSizeInKB(const CString& body) const;  // of those that a finished body shows
  // Those that a body shows from its own folder.
  void TakeAll(const CString& html, const CString& folder);
  // The body as the message gets it: with nothing from other folders of this computer, and with
  // pictures that were pasted into it as files.
  CString GetFinishedBody(const CString& html);

 private:
  CString MakeName(CString wanted);
  CString TakeData(const std::string& address);

  CString m_strFolder;
  // The files of those that the page holds itself, by the length and the hash of their data.
  std::map<std::pair<std::size_t, std::size_t>, CString> m_pasted;
};
