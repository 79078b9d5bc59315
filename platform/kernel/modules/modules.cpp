/*
 * Loads, finds, counts and frees what an HMODULE stands for, on top of the host's dynamic loader.
 * A library announces itself: dlopen runs its static ModuleRegistration, which enters a Module in
 * the process-wide ModuleList; loadCode then finds that entry by its link_map and has
 * attachNewModules attach it. Data files and played system libraries have no link_map, so
 * addWithoutCode enters them and null entries in Module::loads count their loads. Code is unloaded
 * by dlclose, whose static destructors run ModuleDetacher first and ModuleRegistration last. The
 * recursive lock "loading" is taken before the list's short "lock", which isn't held while modules
 * attach, detach or tell their gone handlers.
 */
#include "platform/kernel/modules/modules.h"

#include <dlfcn.h>
#include <link.h>

#include <fstream>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/modules/elf.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// Lives as long as the process: modules leave it while static objects die.
struct ModuleList {
  // One thread loads or frees at a time; DllMain runs with it held.
  std::recursive_mutex loading;
  std::mutex lock;  // of the members below
  std::vector<std::shared_ptr<Module>> modules;
  std::vector<std::function<void(HMODULE)>> goneHandlers;

  // Made at the first call, because static objects of modules register themselves before main
  // runs.
  static ModuleList& instance() {
    static ModuleList& list = *new ModuleList;
    return list;
  }
  // The handle is set before the module is listed, so whoever finds it in the list can already use
  // its handle.
  void add(const std::shared_ptr<Module>& module) {
    module->handle = HMODULE(addObject(module).number());
    std::lock_guard guard(lock);
    modules.push_back(module);
  }
  void remove(const std::shared_ptr<Module>& module) {
    removeObject(module->handle);
    std::lock_guard guard(lock);
    std::erase(modules, module);
  }
};

// The loader lists the program first.
const link_map* programCode() { return _r_debug.r_map; }

// _dl_find_object returns 0 when a loaded object holds the address; its link_map is the identity
// by which modules are told apart.
const link_map* codeOf(const void* address) {
  dl_find_object found;
  return _dl_find_object(const_cast<void*>(address), &found) == 0 ? found.dlfo_link_map : nullptr;
}

// Knows only the backslash and the drive's colon, so names must have gone through normalised()
// before.
bool hasFolder(const std::string& name) { return name.find_first_of("\\:") != std::string::npos; }

// Asked at every call into a module, so nothing is copied.
std::shared_ptr<Module> findByCode(const link_map* code) {
  ModuleList& list = ModuleList::instance();
  std::lock_guard guard(list.lock);
  for (const auto& module : list.modules)
    if (module->code() == code) return module;
  return nullptr;
}

// By its full path, or by its file name alone. Data files are nobody's but their opener's, and a
// test may have taken a system library away.
std::shared_ptr<Module> findLoaded(const std::string& name) {
  // A name with a folder is compared with full paths, a bare one with file names only. Both
  // comparisons ignore case, and the first match in loading order wins.
  const bool withFolder = hasFolder(name);
  for (const auto& module : loadedModules())
    if (!module->isDataFile() && !module->isAbsent() &&
        compareIgnoringCase(withFolder ? module->path() : module->fileName(), name) == 0)
      return module;
  return nullptr;
}

// The module's own DllMain runs first, then the handlers. A module that was never attached skips
// both, so the handlers don't hear of a library whose load failed before it was attached.
void detachModule(const std::shared_ptr<Module>& module) {
  if (!module->attached()) return;
  module->detach();
  std::vector<std::function<void(HMODULE)>> handlers;
  {
    // Copied under the lock and called without it: the lock isn't recursive, so a handler that
    // asked for the loaded modules would otherwise block itself.
    ModuleList& list = ModuleList::instance();
    std::lock_guard guard(list.lock);
    handlers = list.goneHandlers;
  }
  for (const auto& handler : handlers) handler(module->handle);
}

}  // namespace

// A copy, so that callers can walk through it while DllMain loads or frees other modules.
std::vector<std::shared_ptr<Module>> loadedModules() {
  ModuleList& list = ModuleList::instance();
  std::lock_guard guard(list.lock);
  return list.modules;
}

std::shared_ptr<Module> programModule() {
  // The initialiser runs once and enters the program in the list. The pointer is never destroyed,
  // so static destructors may still ask for the program.
  static const std::shared_ptr<Module>& program = *new std::shared_ptr<Module>([] {
    auto module = std::make_shared<Module>(programCode());
    ModuleList::instance().add(module);
    return module;
  }());
  return program;
}

std::shared_ptr<Module> findModule(HMODULE module) {
  if (!module) return programModule();
  auto found = findObject<Module>(module);
  if (!found) SetLastError(ERROR_INVALID_HANDLE);
  return found;
}

ModuleRegistration::ModuleRegistration(const ModuleImage& image) {
  // The address of the export table tells which binary is registering, which is why the table has
  // to lie in the module even when it is empty.
  const link_map* const code = codeOf(image.exports.data());
  if (code == programCode()) {
    // The program may have been listed already by an earlier programModule(), so its one Module is
    // completed here instead of a second one being added.
    module_ = programModule();
    module_->describe(image);
    return;
  }
  module_ = std::make_shared<Module>(code);
  module_->describe(image);
  ModuleList::instance().add(module_);
}

ModuleDetacher::~ModuleDetacher() { detachModule(module_); }

ModuleRegistration::~ModuleRegistration() {
  // The program stays in the list to the end; only libraries are taken out.
  if (module_->code() != programCode()) ModuleList::instance().remove(module_);
}

HMODULE moduleOf(const void* address) {
  // Code that belongs to no listed module, such as the layer's own libraries, counts as the
  // program.
  const auto module = findByCode(codeOf(address));
  return module ? module->handle : programModule()->handle;
}

void onModuleGone(std::function<void(HMODULE)> handler) {
  ModuleList& list = ModuleList::instance();
  std::lock_guard guard(list.lock);
  list.goneHandlers.push_back(std::move(handler));
}

std::shared_ptr<Module> attachNewModules() {
  std::lock_guard guard(ModuleList::instance().loading);
  // Walks through a snapshot in the order of registration. The lock is recursive because DllMain
  // may call LoadLibrary, which comes back here on the same thread. The first refusal ends the
  // walk, and modules behind it stay unattached until the next call.
  for (const auto& module : loadedModules()) {
    if (module->attached() || module->attach()) continue;
    detachModule(module);
    return module;
  }
  return nullptr;
}

namespace {

std::shared_ptr<Module> fail(DWORD error) {
  SetLastError(error);
  return nullptr;
}

// Entered before it is attached, because add() sets the handle. The null in loads stands for this
// one load, so that FreeLibrary can count it although there is nothing to dlclose.
std::shared_ptr<Module> addWithoutCode(std::shared_ptr<Module> module) {
  ModuleList::instance().add(module);
  module->attach();
  module->loads.push_back(nullptr);
  return module;
}

// A file of resources, or the resources of a module with code. Empty: it has none.
std::vector<BYTE> readResourceBlock(const std::string& hostFile) {
  std::ifstream in(hostFile, std::ios::binary | std::ios::ate);
  // The file is opened at its end, so tellg gives its size. A file that can't be opened gives -1,
  // which becomes size 0.
  const auto fileSize = static_cast<std::uint64_t>(std::max<std::streamoff>(0, in.tellg()));
  const ReadAt read = [&](std::uint64_t offset, void* buffer, std::size_t size) {
    // Compared by subtraction, so a huge offset can't overflow. In a file of 100 bytes, 20 bytes
    // at offset 90 are refused, because only 10 are left.
    return offset <= fileSize && size <= fileSize - offset &&
           in.seekg(static_cast<std::streamoff>(offset))
               .read(static_cast<char*>(buffer), static_cast<std::streamsize>(size));
  };
  const ElfSection whole{0, fileSize};
  const ElfSection part = codeIn(hostFile) != Code::none
                              ? findElfSection(read, resourceSection).value_or(ElfSection{})
                              : whole;
  // Checked before the block is allocated, since a damaged section table may claim any size.
  if (part.size > fileSize) return {};
  std::vector<BYTE> block(part.size);
  return read(part.offset, block.data(), block.size()) ? block : std::vector<BYTE>();
}

std::shared_ptr<Module> loadDataFile(const std::string& path, const std::string& hostFile) {
  std::vector<BYTE> block = readResourceBlock(hostFile);
  // Parsed only to see whether the block is sound; the result is dropped. An empty block fails
  // too, as it has no room for the header.
  if (!readResources(block)) return fail(ERROR_BAD_EXE_FORMAT);
  return addWithoutCode(std::make_shared<Module>(path, std::move(block)));
}

DWORD loaderError() {
  // To be called once, right after a failed dlopen: dlerror clears its message when read and
  // returns null when there is none, which a string_view can't take. The searched phrases are the
  // host loader's own wording.
  const std::string_view text = dlerror();
  if (text.find("undefined symbol") != text.npos) return ERROR_PROC_NOT_FOUND;
  return text.find("cannot open shared object") != text.npos ? ERROR_MOD_NOT_FOUND
                                                             : ERROR_BAD_EXE_FORMAT;
}

std::shared_ptr<Module> loadCode(const std::string& hostFile) {
  void* const code = dlopen(hostFile.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!code) return fail(loaderError());
  link_map* map = nullptr;
  dlinfo(code, RTLD_DI_LINKMAP, &map);
  // dlopen has run the library's static constructors by now. No entry in the list means that the
  // binary never registered itself, so it isn't one of our modules.
  auto module = findByCode(map);
  // A library that came along as a dependency can refuse too, and then this load fails as well.
  const bool accepted = module && !attachNewModules();
  if (accepted) {
    module->loads.push_back(code);
    return module;
  }
  const DWORD error = module ? ERROR_DLL_INIT_FAILED : ERROR_BAD_EXE_FORMAT;
  // The local reference goes before dlclose, so that it doesn't keep the Module alive beyond the
  // code and tables it refers to.
  module.reset();
  dlclose(code);
  return fail(error);
}

// One more load of a module that is there.
std::shared_ptr<Module> loadAgain(std::shared_ptr<Module> module) {
  const link_map* const code = module->code();
  // RTLD_NOLOAD only raises the loader's count for a library that is already there, so each
  // FreeLibrary has its own handle to close.
  module->loads.push_back(code ? dlopen(code->l_name, RTLD_NOW | RTLD_NOLOAD) : nullptr);
  return module;
}

// Only the part behind the last backslash decides: "C:\my.app\tools" becomes
// "C:\my.app\tools.dll", "tools.drv" stays, and "tools." becomes "tools".
std::string withExtension(std::string name) {
  const std::string fileName = fileNameOf(name);
  if (fileName.find('.') == std::string::npos) return name + ".dll";
  if (name.ends_with('.')) name.pop_back();  // "no extension, please"
  return name;
}

std::string systemFolder() {
  char folder[MAX_PATH] = "";
  GetSystemDirectory(folder, MAX_PATH);
  return folder;
}

std::string normalised(LPCSTR name) {
  std::string result = name;
  std::replace(result.begin(), result.end(), '/', '\\');
  return withExtension(result);
}

// The order of the steps decides which module wins: one already loaded, then a played system
// library, then a file. The caller holds the loading lock.
std::shared_ptr<Module> loadModule(LPCSTR wanted, bool asData) {
  if (!wanted || !*wanted) return fail(ERROR_MOD_NOT_FOUND);
  const std::string name = normalised(wanted);
  std::string path = hasFolder(name) ? fullPathOf(name) : std::string();
  // A file of resources may be called anything.
  if (asData && hasFolder(name) && isFile(wanted)) path = fullPathOf(wanted);
  // A data load never shares a loaded module; every one gets a Module and a handle of its own.
  if (!asData)
    if (auto loaded = findLoaded(path.empty() ? name : path)) return loadAgain(std::move(loaded));
  const std::string system = systemFolder();
  // A played system library answers to its bare name or to a path in the system folder. A file
  // that really lies at such a path goes before it.
  const bool maybeSystem = path.empty() || compareIgnoringCase(folderOf(path), system) == 0;
  if (maybeSystem && !isFile(path) && isSystemLibrary(fileNameOf(name)))
    return addWithoutCode(std::make_shared<Module>(system + "\\" + fileNameOf(name)));
  path = path.empty() ? searchFile(name) : fileAt(path);
  if (path.empty()) return fail(ERROR_MOD_NOT_FOUND);
  const std::string hostFile = hostPath(path);
  const Code code = codeIn(hostFile);
  // A file without code is loaded as data even by a plain LoadLibrary. Loads as data leave here,
  // so the check of the file's origin below concerns only code that would run.
  if (asData || code == Code::none) return loadDataFile(path, hostFile);
  if (isFromOutside(hostFile)) return fail(ERROR_ACCESS_DENIED);
  return code == Code::whole ? loadCode(hostFile) : fail(ERROR_BAD_EXE_FORMAT);
}

}  // namespace
}  // namespace platform

using namespace platform;

HMODULE LoadLibrary(LPCSTR name) { return LoadLibraryEx(name, nullptr, 0); }

// Either of the two flags asks for data. Other flags are masked out: 0x8 alone gives 0 and loads
// code as usual.
HMODULE LoadLibraryEx(LPCSTR name, HANDLE, DWORD flags) {
  std::lock_guard guard(ModuleList::instance().loading);
  const auto module =
      loadModule(name, flags & (LOAD_LIBRARY_AS_DATAFILE | DONT_RESOLVE_DLL_REFERENCES));
  return module ? module->handle : HMODULE();
}

BOOL FreeLibrary(HMODULE handle) {
  ModuleList& list = ModuleList::instance();
  std::lock_guard guard(list.loading);
  auto module = findObject<Module>(handle);
  if (!module) {
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
  }
  if (module->loads.empty()) return TRUE;  // it came with the program and stays
  // Loads are given back last first. The host's loader counts its own handles and unloads the code
  // at the last dlclose, which also detaches the module through its static objects; modules
  // without code are detached and removed here once loads is empty.
  void* const code = module->loads.back();
  module->loads.pop_back();
  if (code) {
    module.reset();
    dlclose(code);
  } else if (module->loads.empty()) {
    detachModule(module);
    list.remove(module);
  }
  return TRUE;
}

FARPROC GetProcAddress(HMODULE handle, LPCSTR nameOrNumber) {
  const auto module = findModule(handle);
  if (!module) return nullptr;
  // A null name is reported like an unknown one.
  const FARPROC function = nameOrNumber ? module->findFunction(nameOrNumber) : nullptr;
  if (!function) SetLastError(ERROR_PROC_NOT_FOUND);
  return function;
}

HMODULE GetModuleHandle(LPCSTR wanted) {
  if (!wanted) return programModule()->handle;
  const std::string name = normalised(wanted);
  auto module = findLoaded(hasFolder(name) ? fullPathOf(name) : name);
  // What the program is linked with is there from the start.
  if (!module && !hasFolder(name) && isLinkedSystemLibrary(name)) return LoadLibrary(wanted);
  if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
  return module ? module->handle : HMODULE();
}

DWORD GetModuleFileName(HMODULE handle, LPSTR buffer, DWORD size) {
  const auto module = findModule(handle);
  if (!module || size == 0) return 0;
  const std::string path = module->path();
  const std::size_t length = copyToBuffer(path, buffer, size);
  // Fewer characters copied than the path has means that it was cut. For "C:\app\tool.exe", 15
  // characters, a buffer of 10 returns 10 and sets the error.
  if (length == path.size()) return static_cast<DWORD>(length);
  SetLastError(ERROR_INSUFFICIENT_BUFFER);
  return size;
}
