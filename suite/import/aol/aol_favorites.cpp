// The favorite places of AOL's users, as a source.
#include "suite/import/aol/aol_converter.h"
#include "suite/import/shared/converter_library.h"

namespace {

class CAOLBookmark5 : public CAolConverter {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override {
    if (!callback) return E_INVALIDARG;
    if (!(flags & converterSource)) return ERROR_NOT_SUPPORTED;
    if (!CAol5UserFile::IsValidVersionInstalled() || !HasData()) return S_FALSE;
    offerAolConverter<CAOLBookmark5>(callback, context);
    return S_OK;
  }
  HRESULT GetInfo(ConverterInfo* info) override {
    return DescribeAol(info, kindBookmarks, GetVersion());
  }

 private:
  struct Folder {
    CString name;
    int group;
  };

  // A favorite may come before the folders that it lies in.
  void BeginFile(const CAol5UserFile& file) override {
    m_folders.clear();
    m_parents.clear();
    for (unsigned i = 0; i < file.NumDataEntries(); ++i) {
      const CAol5DataEntry& entry = file.DataEntry(i);
      if (entry.Code() == CAol5DataEntry::favoritesFolder)
        m_folders[entry.EntryId()] = {entry.DisplayName(), entry.GroupTypeId()};
      if (entry.IsFirstInGroup()) m_parents[entry.GroupTypeId()] = entry.ParentEntryId();
    }
  }
  bool ReadEntry(const CAol5UserFile& file, unsigned index, Fields& fields) override {
    const CAol5DataEntry& entry = file.DataEntry(index);
    if (entry.Code() != CAol5DataEntry::favoritePlace || index + 1 >= file.NumDataEntries())
      return false;
    fields[bookmarkUrl] = file.DataEntry(index + 1).Url(1);
    fields[bookmarkTitle] = entry.DisplayName();
    fields[bookmarkFolder] = PathOf(entry.GroupTypeId());
    return !fields[bookmarkUrl].IsEmpty();
  }
  bool IsWorthwhile(const Fields& fields) const override {
    return !fields[bookmarkTitle].IsEmpty();
  }
  // "\Travel\Maps"; folders in a circle end with the last of them.
  CString PathOf(int group) const {
    CString path;
    for (std::size_t level = 0; group != CAol5DataEntry::topLevel && level < m_folders.size();
         ++level) {
      const auto parent = m_parents.find(group);
      const auto folder =
          parent == m_parents.end() ? m_folders.end() : m_folders.find(parent->second);
      if (folder == m_folders.end()) break;
      path = "\\" + folder->second.name + path;
      group = folder->second.group;
    }
    return path;
  }

  std::map<DWORD, Folder> m_folders;
  std::map<int, DWORD> m_parents;  // the folder that each group lies in
};

}  // namespace

CONVERTER_LIBRARY(CAOLBookmark5, "{EADDC261-4E7C-11D4-BBFC-00105AC69477}")
