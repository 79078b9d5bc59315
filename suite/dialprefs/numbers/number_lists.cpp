/*
 * Holds the two shared lists of access numbers and keeps the user's own numbers saved. Each list
 * is made on first use and read from its file by Read, which does nothing more once it has
 * succeeded, until Forget. Changes go to the list in memory first and are then saved.
 */
#include "suite/dialprefs/numbers/number_lists.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/resource.h"
#include "suite/skinframe/skinframe.h"

namespace dialprefs {
namespace {

constexpr char recommendedFile[] = "phonepref.txt";

CString recommendedPath() {
  CString path = GetInstallDir();
  QvaPathAppend(path, recommendedFile);
  return path;
}

// Of a full disk the list tells by itself.
bool saveUserNumbers() {
  const LONG error = allNumbers().Get().Save();
  if (error && error != ERROR_DISK_FULL) EMessageBox(IDS_NUMBERS_NOT_SAVED);
  return error == 0;
}

}  // namespace

LONG NumberList::Read() {
  if (m_isRead) return 0;
  m_list.Reset();
  m_list.SetFile(m_file);
  const LONG error = m_list.Invoke(TRUE);
  // After a failure the list counts as unread, so the next call tries the file again.
  m_isRead = error == 0;
  return error;
}

void NumberList::Forget() {
  m_list.Reset();
  m_isRead = false;
}

NumberList& allNumbers() {
  static NumberList list("phones.txt");
  return list;
}

NumberList& recommendedNumbers() {
  static NumberList list(recommendedFile);
  return list;
}

bool hasRecommendedNumbers() { return FileExists(recommendedPath()); }

void deleteRecommendedNumbers() {
  DeleteFile(recommendedPath());
  // Without this the deleted numbers would still be served from memory.
  recommendedNumbers().Forget();
}

void addUserNumber(const CPhoneNumber& number) {
  allNumbers().Read();
  CPhoneList& list = allNumbers().Get();
  for (int index = 0; index < list.GetSize(); ++index)
    if (list[index] == number) return;
  list.Add(number);
  saveUserNumbers();
}

bool deleteUserNumber(const CPhoneNumber& number) {
  CPhoneList& list = allNumbers().Get();
  // Goes backwards, since a deletion shifts only the entries behind it, which were already
  // checked.
  for (int index = list.GetSize() - 1; index >= 0; --index)
    if (list[index].m_bUserEntered && list[index] == number) list.Delete(index);
  if (saveUserNumbers()) return true;
  // The file couldn't be saved, so the number returns to the list, now at its end.
  list.Add(number);
  return false;
}

}  // namespace dialprefs
