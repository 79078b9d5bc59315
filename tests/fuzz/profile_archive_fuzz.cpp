// Any bytes as a profile's hand-over archive: it is read whole or not at all.
#include "suite/profilestore/profile.h"
#include "tests/fuzz/support.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  startOnOwnDesktop();
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Others than this version are refused at once: most inputs should get further.
  std::vector<BYTE> bytes = {0xF7, 1, 0, 0};
  bytes.insert(bytes.end(), data, data + size);
  CMemFile file(bytes.data(), static_cast<UINT>(bytes.size()));
  CArchive archive(&file, CArchive::load);
  CProfile profile;
  profile.SetName("before");
  try {
    profile.Serialize(archive);
  } catch (CArchiveException* exception) {
    exception->Delete();
    if (profile.GetName() != "before") abort();
  }
  return 0;
}
