#include "platform/classlib/command_line.h"

void CCommandLineInfo::ParseParam(LPCSTR parameter, BOOL isFlag, BOOL) {
  if (!isFlag) {
    if (m_strFileName.IsEmpty()) {
      m_strFileName = parameter;
      if (m_nShellCommand == FileNew) m_nShellCommand = FileOpen;
    } else if (m_nShellCommand == FilePrintTo && m_strPrinterName.IsEmpty()) {
      m_strPrinterName = parameter;
    } else if (m_nShellCommand == FilePrintTo && m_strDriverName.IsEmpty()) {
      m_strDriverName = parameter;
    } else if (m_nShellCommand == FilePrintTo && m_strPortName.IsEmpty()) {
      m_strPortName = parameter;
    }
    return;
  }
  static constexpr struct {
    LPCSTR name;
    ShellCommand command;
  } commands[] = {{"pt", FilePrintTo},
                  {"p", FilePrint},
                  {"dde", FileDDE},
                  {"Unregister", AppUnregister},
                  {"Unregserver", AppUnregister}};
  const CString flag(parameter);
  for (const auto& known : commands) {
    if (flag.CompareNoCase(known.name) == 0) m_nShellCommand = known.command;
  }
  if (flag.CompareNoCase("Embedding") == 0) {
    m_bRunEmbedded = TRUE;
    m_bShowSplash = FALSE;
  } else if (flag.CompareNoCase("Automation") == 0) {
    m_bRunAutomated = TRUE;
    m_bShowSplash = FALSE;
  }
}
