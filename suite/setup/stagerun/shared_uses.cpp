#include "suite/setup/stagerun/shared_uses.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

static constexpr char countsKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\SharedDLLs";
static constexpr char countedValue[] = "LastCountedFile";
static constexpr char freedValue[] = "LastFreedFile";

static bool isLast(LPCSTR name, const CString& file) {
  return readText(HKEY_LOCAL_MACHINE, versionKey, name).CompareNoCase(file) == 0;
}

LONG countUse(const CString& file, bool isLogged) {
  CRegistryTransaction change;
  const bool wasFreed = isLast(freedValue, file);
  if (!wasFreed && (isLogged || isLast(countedValue, file))) return ERROR_SUCCESS;
  FileIncrementSharedCount(file);
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, freedValue);
  noteValue(HKEY_LOCAL_MACHINE, versionKey, countedValue, file);
  return change.commit();
}

DWORD giveFree(const CString& file) {
  CRegistryTransaction change;
  if (isLast(freedValue, file)) return readNumber(countsKey, file);
  const DWORD others = FileDecrementSharedCount(file);
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, countedValue);
  noteValue(HKEY_LOCAL_MACHINE, versionKey, freedValue, file);
  change.commitIfPossible();
  return others;
}

bool isRemovalCutOff() { return !readText(HKEY_LOCAL_MACHINE, versionKey, freedValue).IsEmpty(); }

void forgetLastUse() {
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, countedValue);
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, freedValue);
}
