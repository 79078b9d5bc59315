// What programs look up by name in KERNEL32, as not every Windows has it.
#include "platform/kernel/files/files.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/processes/processes.h"

namespace {

using platform::systemExport;

const bool registered = platform::registerSystemLibrary(
    "KERNEL32",
    {systemExport("CreateToolhelp32Snapshot", CreateToolhelp32Snapshot),
     systemExport("Process32First", Process32First), systemExport("Process32Next", Process32Next),
     systemExport("Thread32First", Thread32First), systemExport("Thread32Next", Thread32Next),
     systemExport("Module32First", Module32First), systemExport("Module32Next", Module32Next),
     systemExport("MoveFileExA", MoveFileEx),
     systemExport("GetDiskFreeSpaceExA", GetDiskFreeSpaceEx)});

}  // namespace
