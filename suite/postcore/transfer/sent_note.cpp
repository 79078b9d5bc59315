/*
 * Keeps a file of DWORDs, one for each letter that has gone, with a mark behind the number of one
 * still on its way. Open comes first, as it sets the path and the count that the others rely on.
 * After that each Begin that succeeds is followed by one End, which cuts off either the mark or
 * the whole entry.
 */
#include "suite/postcore/transfer/sent_note.h"

#include <algorithm>

namespace {

constexpr DWORD onItsWay = 0xFFFFFFFF;  // behind the number of a letter
constexpr DWORD none = 0;

}  // namespace

std::vector<DWORD> CSentNote::Open(const CString& path) {
  m_strPath = path;
  m_count = 0;
  std::vector<DWORD> letters;
  CFile file;
  if (!file.Open(path, CFile::modeRead | CFile::shareDenyNone)) return letters;
  letters.resize(static_cast<std::size_t>(file.GetLength()) / sizeof(DWORD));
  try {
    letters.resize(file.Read(letters.data(), static_cast<UINT>(letters.size() * sizeof(DWORD))) /
                   sizeof(DWORD));
  } catch (CFileException* failure) {
    failure->Delete();
    letters.clear();
  }
  file.Close();
  // An entry on its way takes two places: 7, 9, onItsWay leaves only 7. The minimum covers a file
  // that holds nothing but the mark.
  if (!letters.empty() && letters.back() == onItsWay)
    letters.resize(letters.size() - std::min<std::size_t>(letters.size(), 2));
  std::erase(letters, none);
  SetCount(letters.size());
  return letters;
}

bool CSentNote::Begin(DWORD message) {
  CFile file;
  if (!file.Open(m_strPath, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeReadWrite))
    return false;
  const DWORD entry[] = {none, onItsWay};
  const auto place = static_cast<LONGLONG>(m_count * sizeof(DWORD));
  try {
    // The number comes last: half an entry would pass for a letter that has gone.
    file.Seek(place, CFile::begin);
    file.Write(entry, sizeof entry);
    file.Seek(place, CFile::begin);
    file.Write(&message, sizeof message);
    file.Close();
  } catch (CFileException* failure) {
    failure->Delete();
    file.Abort();
    // Cuts off whatever part of the entry reached the disk.
    SetCount(m_count);
    return false;
  }
  m_count += std::size(entry);
  return true;
}

// From a count of 1, Begin makes 3. A letter that has gone leaves 2, its number without the mark;
// one that hasn't leaves 1.
void CSentNote::End(BOOL hasGone) { SetCount(m_count - (hasGone ? 1 : 2)); }

void CSentNote::Clear() {
  if (m_count > 0) SetCount(0);
}

void CSentNote::SetCount(std::size_t count) {
  m_count = count;
  CFile file;
  if (!file.Open(m_strPath, CFile::modeReadWrite)) return;
  try {
    file.SetLength(count * sizeof(DWORD));
  } catch (CFileException* failure) {
    failure->Delete();
  }
}
