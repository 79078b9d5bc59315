// Lists of the desktop's programs, their threads and our own modules, as they are at one moment.
#include <link.h>

#include <charconv>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/modules/program_table.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// One list with its reading position. The position belongs to the snapshot, not to the caller, so
// all who read through the same snapshot move it together.
template <class Entry>
struct EntryList {
  std::vector<Entry> entries;
  std::size_t next = 0;

  BOOL give(Entry* entry, bool fromStart) {
    // Rewinds before the size is checked, so a First call that fails for its size has still gone
    // back to the start.
    if (fromStart) next = 0;
    // The caller must fill in dwSize beforehand; a smaller structure would be overrun by the copy
    // below.
    if (entry->dwSize < sizeof(Entry)) {
      SetLastError(ERROR_INSUFFICIENT_BUFFER);
      return FALSE;
    }
    if (next == entries.size()) {
      SetLastError(ERROR_NO_MORE_FILES);
      return FALSE;
    }
    *entry = entries[next++];
    return TRUE;
  }
};

// Filled once by CreateToolhelp32Snapshot and not refreshed later. Each list has its own position,
// so walking the threads doesn't disturb a walk through the programs.
struct Snapshot : KernelObject {
  EntryList<PROCESSENTRY32> programs;
  EntryList<THREADENTRY32> threads;
  EntryList<MODULEENTRY32> modules;
};

template <std::size_t size>
void copyText(const std::string& text, char (&field)[size]) {
  copyToBuffer(text, field, size);
}

constexpr LONG normalPriority = 8;

// Each folder name under /proc/<id>/task is a thread's number. For a program that has ended
// meanwhile the folder can't be opened; the error code then makes the list empty instead of
// throwing.
std::vector<DWORD> threadsOf(DWORD processId) {
  std::vector<DWORD> ids;
  std::error_code error;
  const std::string folder = "/proc/" + std::to_string(processId) + "/task";
  for (const auto& entry : std::filesystem::directory_iterator(folder, error))
    ids.push_back(static_cast<DWORD>(std::atoi(entry.path().filename().c_str())));
  return ids;
}

PROCESSENTRY32 programEntry(const ProgramRecord& program) {
  PROCESSENTRY32 entry{};
  entry.dwSize = sizeof entry;
  entry.th32ProcessID = program.id;
  // The program may have ended since the table was read. It still gets an entry then, with the
  // default parent and no threads.
  entry.th32ParentProcessID = processStatus(program.id).value_or(ProcessStatus{}).parent;
  entry.cntThreads = static_cast<DWORD>(threadsOf(program.id).size());
  entry.pcPriClassBase = normalPriority;
  copyText(isWindows9x() ? program.path : fileNameOf(program.path), entry.szExeFile);
  return entry;
}

THREADENTRY32 threadEntry(DWORD processId, DWORD threadId) {
  // Filled by position: the thread's number comes before that of its process.
  return {sizeof(THREADENTRY32), 0, threadId, processId, normalPriority, 0, 0};
}

// Leaves hModule and modBaseAddr null, as they mean something only inside the process that loaded
// the module; ownModules() adds them for this one.
MODULEENTRY32 moduleEntry(DWORD processId, const std::string& path) {
  MODULEENTRY32 entry{};
  entry.dwSize = sizeof entry;
  entry.th32ModuleID = 1;
  entry.th32ProcessID = processId;
  entry.GlblcntUsage = entry.ProccntUsage = 1;
  copyText(fileNameOf(path), entry.szModule);
  copyText(path, entry.szExePath);
  return entry;
}

std::vector<MODULEENTRY32> ownModules() {
  std::vector<MODULEENTRY32> entries;
  for (const auto& module : loadedModules()) {
    if (!module->code()) continue;
    // The reference holds only until the next emplace_back, which may move the entries, so
    // everything is done with it within this round. The swap comes after the handle and address
    // are set: modules A, B, program become program, B, A.
    MODULEENTRY32& entry = entries.emplace_back(moduleEntry(GetCurrentProcessId(), module->path()));
    entry.hModule = module->handle;
    entry.modBaseAddr = reinterpret_cast<BYTE*>(module->code()->l_addr);
    // The program itself comes first.
    if (module == programModule()) std::swap(entries.front(), entry);
  }
  return entries;
}

std::shared_ptr<Snapshot> findSnapshot(HANDLE handle) {
  auto snapshot = findObject<Snapshot>(handle);
  if (!snapshot) SetLastError(ERROR_INVALID_HANDLE);
  return snapshot;
}

}  // namespace
}  // namespace platform

using namespace platform;

// Every program and thread of the desktop is listed whatever processId says; that number only
// selects whose modules are wanted, with 0 for the caller's own. An id that no running program has
// gives an empty module list, not a failure.
HANDLE CreateToolhelp32Snapshot(DWORD flags, DWORD processId) {
  const auto snapshot = std::make_shared<Snapshot>();
  const auto programs = runningPrograms();
  for (const ProgramRecord& program : programs) {
    if (flags & TH32CS_SNAPPROCESS) snapshot->programs.entries.push_back(programEntry(program));
    if (flags & TH32CS_SNAPTHREAD)
      for (const DWORD thread : threadsOf(program.id))
        snapshot->threads.entries.push_back(threadEntry(program.id, thread));
    // Of another program only its main file is known here, so its module list has one entry. The
    // calling process is left out, since ownModules() below lists it in full.
    if (flags & TH32CS_SNAPMODULE && program.id == processId && processId != GetCurrentProcessId())
      snapshot->modules.entries.push_back(moduleEntry(processId, program.path));
  }
  if (flags & TH32CS_SNAPMODULE && (processId == 0 || processId == GetCurrentProcessId()))
    snapshot->modules.entries = ownModules();
  return addObject(snapshot);
}

// The six readers below work alike: First goes back to the start, Next goes on from the current
// position. Next without First therefore begins with the first entry of a new snapshot.
BOOL Process32First(HANDLE handle, LPPROCESSENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->programs.give(entry, true);
}
BOOL Process32Next(HANDLE handle, LPPROCESSENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->programs.give(entry, false);
}
BOOL Thread32First(HANDLE handle, LPTHREADENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->threads.give(entry, true);
}
BOOL Thread32Next(HANDLE handle, LPTHREADENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->threads.give(entry, false);
}
BOOL Module32First(HANDLE handle, LPMODULEENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->modules.give(entry, true);
}
BOOL Module32Next(HANDLE handle, LPMODULEENTRY32 entry) {
  const auto snapshot = findSnapshot(handle);
  return snapshot && snapshot->modules.give(entry, false);
}
