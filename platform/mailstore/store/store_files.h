// A store on the disk: the list of its folders ("mailstore.fdf"), which SQLite keeps, and the files
// of each. A copy of the list ("mailstore.old") takes its place when it is damaged. Failures are
// thrown as StoreFailure.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "platform/mailstore/store/mail_folder.h"
#include "platform/mailstore/store/move_journal.h"
#include "platform/mailstore/store/spare_room.h"

namespace platform::mail {

class StoreFiles {
 public:
  static void create(const std::string& hostFolder);
  // A damaged list is set aside. Without a copy of it, there is no store then.
  static std::unique_ptr<StoreFiles> open(const std::string& hostFolder);
  bool isRestored() const { return isRestored_; }  // from the copy
  explicit StoreFiles(const std::string& hostFolder);

  DWORD createFolder(std::string_view path, std::string_view userData, DWORD wantedFolder);
  void deleteFolder(DWORD folder);
  void renameFolder(std::string_view oldPath, std::string_view newPath);
  void enumerate(MAILSTORE_FOLDER_CALLBACK callback, void* context);
  std::string userDataOf(DWORD folder);
  void setUserData(DWORD folder, std::string_view userData);
  void repairFolder(DWORD folder);
  void compactFolder(DWORD folder);  // as far as there is room for it

  void setFlags(DWORD folder, DWORD message, DWORD flags);
  void removeMessages(DWORD folder, std::span<const DWORD> messages);
  // Whatever happens, each message is in one of the folders afterwards. Gives the new IDs, 0 for
  // one that stays where it is.
  std::vector<DWORD> moveMessages(DWORD from, std::span<const DWORD> messages, DWORD to,
                                  bool keepTimes);

  // Stays valid until another folder is asked for.
  MailFolder& folder(DWORD folder) { return *sharedFolder(folder); }
  std::shared_ptr<MailFolder> sharedFolder(DWORD folder);

 private:
  void keepCopy();
  void dropFoldersWithoutFiles();
  void clearRemoved();
  void finishMove(MoveJournal& journal);
  FolderFiles filesOf(DWORD folder) const { return {hostFolder_, folder}; }

  const std::string hostFolder_;
  const SpareRoom spareRoom_;
  Database list_;
  bool isRestored_ = false;
  std::set<DWORD> checked_;  // whose indexes are whole
  // The folders used last, since opening one takes a while.
  std::map<DWORD, std::shared_ptr<MailFolder>> open_;
};

}  // namespace platform::mail
