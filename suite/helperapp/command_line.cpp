/*
 * Turns the helper's arguments into job flags by looking for words inside them, so
 * "qvahelper:checkmail" sets m_bCheckMail. Flags are only ever set, so the jobs of several
 * arguments add up.
 */
#include "suite/helperapp/command_line.h"

void CQvahelperCommandLineInfo::ParseParam(LPCSTR parameter, BOOL, BOOL) {
  const CString upper = CString(parameter).MakeUpper();
  const std::pair<LPCSTR, BOOL*> words[] = {{"LAUNCHBROWSER", &m_bLaunchBrowser},
                                            {"CHECKMAIL", &m_bCheckMail},
                                            {"SETUP", &m_bSetup},
                                            {"UNINSTALL", &m_bUninstall}};
  for (const auto& [word, flag] : words)
    if (upper.Find(word) >= 0) *flag = TRUE;
  if (const int word = upper.Find("SENDANDRECEIVE"); word >= 0) {
    m_bSendAndReceive = TRUE;
    // Cut from the original text, as client names are compared with their letter case:
    // "EudoraSENDANDRECEIVE" gives "Eudora".
    m_strClient = CString(parameter).Left(word);
  }
}
