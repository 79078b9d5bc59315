/*
 * Turns error codes into English text for FormatMessage. A module's own messages come first when
 * the flags ask for them; the built-in table answers for system codes if that gave nothing and the
 * flags allow it. Both lookups hand back a pointer or null, so a code without a text takes one
 * path, whatever the source. The text reaches the caller's buffer with its line end, whole or not
 * at all.
 */
#include "platform/kernel/errors.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"

namespace {

constexpr DWORD errorNoSuchMessage = 317;

constexpr struct {
  DWORD code;
  const char* text;
} errorTexts[] = {
    {ERROR_SUCCESS, "The operation completed successfully."},
    {ERROR_INVALID_FUNCTION, "Incorrect function."},
    {ERROR_FILE_NOT_FOUND, "The system cannot find the file specified."},
    {ERROR_PATH_NOT_FOUND, "The system cannot find the path specified."},
    {ERROR_TOO_MANY_OPEN_FILES, "The system cannot open the file."},
    {ERROR_ACCESS_DENIED, "Access is denied."},
    {ERROR_INVALID_HANDLE, "The handle is invalid."},
    {ERROR_NOT_ENOUGH_MEMORY, "Not enough storage is available to process this command."},
    {ERROR_BAD_FORMAT, "An attempt was made to load a program with an incorrect format."},
    {ERROR_INVALID_DATA, "The data is invalid."},
    {ERROR_INVALID_DRIVE, "The system cannot find the drive specified."},
    {ERROR_NOT_SAME_DEVICE, "The system cannot move the file to a different disk drive."},
    {ERROR_NO_MORE_FILES, "There are no more files."},
    {ERROR_WRITE_PROTECT, "The media is write protected."},
    {ERROR_NOT_READY, "The device is not ready."},
    {ERROR_GEN_FAILURE, "A device attached to the system is not functioning."},
    {ERROR_SHARING_VIOLATION,
     "The process cannot access the file because it is being used by another process."},
    {ERROR_NOT_SUPPORTED, "The network request is not supported."},
    {ERROR_BAD_NETPATH, "The network path was not found."},
    {ERROR_FILE_EXISTS, "The file exists."},
    {ERROR_INVALID_PARAMETER, "The parameter is incorrect."},
    {ERROR_DISK_FULL, "There is not enough space on the disk."},
    {ERROR_INVALID_NAME, "The filename, directory name, or volume label syntax is incorrect."},
    {ERROR_MOD_NOT_FOUND, "The specified module could not be found."},
    {ERROR_PROC_NOT_FOUND, "The specified procedure could not be found."},
    {ERROR_DIR_NOT_EMPTY, "The directory is not empty."},
    {ERROR_BAD_ARGUMENTS, "One or more arguments are not correct."},
    {ERROR_BUSY, "The requested resource is in use."},
    {ERROR_ALREADY_EXISTS, "Cannot create a file when that file already exists."},
    {ERROR_BAD_EXE_FORMAT, "The file is not a valid application."},
    {ERROR_FILENAME_EXCED_RANGE, "The filename or extension is too long."},
    {ERROR_DIRECTORY, "The directory name is invalid."},
    {ERROR_POSSIBLE_DEADLOCK, "A potential deadlock condition has been detected."},
    {ERROR_CANCELLED, "The operation was canceled by the user."},
};

// 0x80070005 has 0x8007 in its upper half, so it becomes 5 and finds "Access is denied.";
// 0x80040005 stays as it is and finds nothing.
const char* systemText(DWORD code) {
  // An HRESULT that carries a system error has that error's text.
  if ((code & 0xFFFF0000) == 0x80070000) code &= 0xFFFF;
  // A linear search, so the table needs no order; if a code were listed twice, the first entry
  // would win.
  const auto found = std::find_if(std::begin(errorTexts), std::end(errorTexts),
                                  [code](const auto& known) { return known.code == code; });
  return found == std::end(errorTexts) ? nullptr : found->text;
}

const char* moduleText(HMODULE source, DWORD code) {
  // An unknown module and a module without this message both end as null, which lets FormatMessage
  // go on to the system's texts.
  const auto module = platform::findModule(source);
  return module ? platform::findSystemMessage(module->fileName(), code) : nullptr;
}

}  // namespace

DWORD FormatMessage(DWORD flags, HMODULE source, DWORD code, DWORD, LPSTR buffer, DWORD size,
                    void*) {
  const char* found = flags & FORMAT_MESSAGE_FROM_HMODULE ? moduleText(source, code) : nullptr;
  if (!found && flags & FORMAT_MESSAGE_FROM_SYSTEM) found = systemText(code);
  if (!found) {
    SetLastError(errorNoSuchMessage);
    return 0;
  }
  // Only the full mask asks for a single line. A smaller width in these bits is not followed, and
  // the text ends with a line break as if none were given.
  const bool oneLine = (flags & FORMAT_MESSAGE_MAX_WIDTH_MASK) == FORMAT_MESSAGE_MAX_WIDTH_MASK;
  const std::string text = std::string(found) + (oneLine ? " " : "\r\n");
  // Equal sizes fail too, because the terminator needs a place: "Access is denied." has 17
  // characters, 19 with the line break, and takes a buffer of at least 20. The returned length is
  // then 19, without the terminator.
  if (!buffer || size <= text.size()) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return 0;
  }
  std::memcpy(buffer, text.c_str(), text.size() + 1);
  return static_cast<DWORD>(text.size());
}
