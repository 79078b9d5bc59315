// Registry scripts: texts that say which keys and values a class needs.
//
//   HKCR {
//     dialhub.Dummy.1 = s 'Dummy Class' {
//       CLSID = s '{B5F16965-679D-11D3-A51A-00105AC69471}'
//     }
//     NoRemove CLSID {
//       ForceRemove {B5F16965-679D-11D3-A51A-00105AC69471} = s 'Dummy Class' {
//         LocalServer32 = s '%MODULE%'
//         val AppID = s '{545BF472-5A12-11D3-A51A-00105AC69471}'
//       }
//     }
//   }
//
// Adding makes every key and value; ForceRemove first takes the old key away with all below it.
// Removing takes away the named values, the ForceRemove keys with all below them, and the other
// keys that are empty then and not marked NoRemove.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/kernel/types.h"

namespace platform {

// What stands between per cents in a script, without regard to case; "%%" is a per cent.
using ScriptWords = std::map<std::string, std::string>;

// A script with a mistake changes nothing and gives E_INVALIDARG; a word without a meaning too.
HRESULT applyRegistryScript(std::string_view script, const ScriptWords& words, bool add);

}  // namespace platform
