#include "suite/profilestore/value_names.h"

namespace profilestore {

static constexpr LPCSTR numberNames[] = {"CountryID",     "RegType",  "InServerPort",
                                         "OutServerPort", "NewsPort", "AccountCnt"};

static constexpr LPCSTR switchNames[] = {"SavePW",
                                         "PlaySound",
                                         "SendLog",
                                         "RestrictCfg",
                                         "Mailbox",
                                         "Dirty",
                                         "StartupTips",
                                         "FirsttimeTips",
                                         "PromptBeforeUsingActiveDevice",
                                         "ShowTooltips",
                                         "PromptToTurnOnOffAutoDial"};

static constexpr LPCSTR secretNames[] = {
    "No1",   "PW1",   "PW2",     "PW3",  "PW4",   "PW5", "PW6",   "PW7",   "PW8",   "PW9", "FName",
    "MName", "LName", "Address", "City", "State", "Zip", "DayNo", "EveNo", "ABANo", "BNo", "BType"};

static constexpr LPCSTR textNames[] = {"AccessID",
                                       "PrimEmailID",
                                       "SubEmailID",
                                       "Company",
                                       "ReferralName",
                                       "Alt800No",
                                       "AccType",
                                       "SerNo",
                                       "ConnPrefix",
                                       "DevType",
                                       "DevName",
                                       "Domain",
                                       "ComputerID",
                                       "InServer",
                                       "OutServer",
                                       "FtpUserName",
                                       "FtpServer",
                                       "FtpDir",
                                       "NewsUserName",
                                       "NewsServer",
                                       "UpdatesUserName",
                                       "UpdatesServiceUrl",
                                       "Help",
                                       "Search",
                                       "Homepage",
                                       "Webspace",
                                       "EmailAddress",
                                       "Theme",
                                       "CCExp",
                                       "CCType",
                                       "IPAddress",
                                       "NetMask",
                                       "Gateway",
                                       "DNS",
                                       "PaymentMethod",
                                       "TryUsername",
                                       "AccountNumber",
                                       "CisConfirmNo",
                                       "LM",
                                       "NamePrefix",
                                       "Connectoid",
                                       "Outrider",
                                       "NewPrimEmailID",
                                       "AccessDomain",
                                       "RegNo1",
                                       "RegNo2",
                                       "RegNo3",
                                       "RegNo4",
                                       "RegNo5",
                                       "RegNo6",
                                       "RegNo7",
                                       "RegNo8",
                                       "RegNo9",
                                       "RegNo10",
                                       "PSC"};

static_assert(std::size(numberNames) == CProfile::AccountCnt + 1);
static_assert(std::size(switchNames) == CProfile::PromptToTurnOnOffAutoDial - CProfile::SavePW + 1);
static_assert(std::size(secretNames) == CProfile::BType - CProfile::No1 + 1);
static_assert(std::size(textNames) == CProfile::PSC - CProfile::AccessID + 1);
static_assert(CProfile::PSC == 354 && CProfile::BType == 221);

constinit const ValueNames<CProfile::ProfileDWordEnum> numbers{CProfile::CountryID, numberNames};
constinit const ValueNames<CProfile::ProfileBoolEnum> switches{CProfile::SavePW, switchNames};
constinit const ValueNames<CProfile::ProfileStringEncodeEnum> secrets{CProfile::No1, secretNames};
constinit const ValueNames<CProfile::ProfileStringEnum> texts{CProfile::AccessID, textNames};

}  // namespace profilestore
