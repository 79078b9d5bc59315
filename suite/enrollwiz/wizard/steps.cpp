/*
 * Turns the lines of a script's step list into step ids, and ids back into numbers. readSteps
 * fetches a list from the open configuration, drops blank lines and comments, and passes the rest
 * through stepId. A built-in name becomes "$" and its number, other text stays as it is, and
 * stepOf later tells the two kinds apart.
 */
#include "suite/enrollwiz/wizard/steps.h"

#include "suite/enrollwiz/application.h"

namespace {

struct NamedStep {
  const char* name;
  int step;
};
// stepAccountEnd has no row, so no name leads to it.
constexpr NamedStep namedSteps[] = {{"Main", stepMainMenu},
                                    {"InstallType", stepInstallType},
                                    {"Setup", stepSetup},
                                    {"License", stepLicense},
                                    {"Registration", stepRegistration},
                                    {"MemberInfo", stepMemberInfo},
                                    {"AccessInfo", stepAccessInfo},
                                    {"Products", stepProducts},
                                    {"Phones", stepPhones},
                                    {"Download", stepDownload},
                                    {"Upload", stepUpload},
                                    {"Print", stepPrint},
                                    {"Software", stepSoftware},
                                    {"Tutor", stepTutor},
                                    {"TutorPlay", stepTutorPlay},
                                    {"MailboxInfo", stepMailboxInfo},
                                    {"MemberInfoUpdate", stepMemberInfoUpdate},
                                    {"AccessInfoUpdate", stepAccessInfoUpdate},
                                    {"ConvertOldAccounts", stepConvertOldAccounts},
                                    {"NetConfig", stepNetConfig},
                                    {"Welcome", stepWelcome},
                                    {"Referral", stepReferral},
                                    {"DeviceConfig", stepDeviceConfig},
                                    {"InitializeCOM", stepInitializeCOM},
                                    {"PaymentMethod", stepPaymentMethod},
                                    {"PaymentMethodUpdate", stepPaymentMethodUpdate}};

}  // namespace

CString stepId(int step) {
  CString id;
  id.Format("$%d", step);
  return id;
}

// Case doesn't matter: "accessinfo" becomes "$9". A finished id such as "$9" matches no name and
// comes back unchanged.
CString stepId(const CString& line) {
  for (const NamedStep& each : namedSteps)
    if (line.CompareNoCase(each.name) == 0) return stepId(each.step);
  return line;
}

// "$13" gives 13, "Run@Tools" gives stepOutside.
int stepOf(const CString& id) { return id[0] == '$' ? std::atoi(id.Mid(1)) : stepOutside; }

// The list is emptied first, so after a failure nothing of its former content is left.
bool readSteps(UINT order, CStringArray& steps) {
  steps.RemoveAll();
  CStringArray lines;
  if (theApp.GetConfiguration().GetUISteps(order, lines) != 0) return false;
  for (int i = 0; i < lines.GetSize(); ++i) {
    CString line = lines[i];
    // Trim changes the line itself, so an indented ';' is recognized too; the test for emptiness
    // must precede line[0].
    if (!line.Trim().IsEmpty() && line[0] != ';') steps.Add(stepId(line));
  }
  return !steps.IsEmpty();
}
