#include "suite/pathkit/application_registration.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/path_parser.h"

namespace {

constexpr char openCommandKey[] = "shell\\open\\command";
constexpr char printCommandKey[] = "shell\\print\\command";
constexpr char ddeKey[] = "shell\\open\\ddeexec";
constexpr char ddeApplicationKey[] = "shell\\open\\ddeexec\\Application";
constexpr char ddeTopicKey[] = "shell\\open\\ddeexec\\Topic";

bool isGiven(const char* text) { return text && *text; }

}  // namespace

CApplicationRegistration::CApplicationRegistration(const char* className) : m_strClass(className) {}

BOOL CApplicationRegistration::RegisterApplication(const char* openCommand, const char* ddeExec,
                                                   const char* application, const char* topic,
                                                   const char* printCommand) {
  CRegistryTransaction registration;
  if (!Write(openCommandKey, "", openCommand)) return FALSE;
  if (isGiven(printCommand) && !Write(printCommandKey, "", printCommand)) return FALSE;
  if (isGiven(ddeExec)) {
    return Write(ddeKey, "", ddeExec) && Write(ddeApplicationKey, "", application) &&
           Write(ddeTopicKey, "", topic) && registration.commit() == ERROR_SUCCESS;
  }
  const LONG error = QVARegDeleteKey(HKEY_CLASSES_ROOT, KeyOf(ddeKey));
  return (error == ERROR_SUCCESS || error == ERROR_FILE_NOT_FOUND) &&
         registration.commit() == ERROR_SUCCESS;
}

BOOL CApplicationRegistration::IsApplicationRegistered(const char* application) {
  CString registered;
  return Read(ddeApplicationKey, "", registered) && registered.CompareNoCase(application) == 0;
}

CString CApplicationRegistration::GetOpenCommand() {
  CString command;
  Read(openCommandKey, "", command);
  return command;
}

BOOL CApplicationRegistration::SetDefaultIcon(const char* icon) {
  return Write("DefaultIcon", "", icon);
}

BOOL CApplicationRegistration::SetValue(const char* name, const char* text) {
  return Write("", name, text);
}

BOOL CApplicationRegistration::GetValue(const char* name, CString& text) {
  return Read("", name, text);
}

CString CApplicationRegistration::KeyOf(const char* subKey) const {
  CString key = m_strClass;
  if (*subKey) CPathParser::MakePath(key, m_strClass, subKey);
  return key;
}

// Without a class the values would land beside all classes.
bool CApplicationRegistration::Write(const char* subKey, const char* name, const char* text) {
  return !m_strClass.IsEmpty() &&
         basekit::writeValue(HKEY_CLASSES_ROOT, KeyOf(subKey), name, CString(text));
}

bool CApplicationRegistration::Read(const char* subKey, const char* name, CString& text) {
  text.Empty();
  return !m_strClass.IsEmpty() && basekit::readValue(HKEY_CLASSES_ROOT, KeyOf(subKey), name, text,
                                                     CRegistry::permissionRead);
}
