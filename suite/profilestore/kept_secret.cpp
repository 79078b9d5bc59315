#include "suite/profilestore/kept_secret.h"

#include "suite/cipherkit/base64.h"
#include "suite/profilestore/profile.h"

// No character of it occurs in the older form.
static constexpr char mark[] = "{1}";
static constexpr int markLength = sizeof mark - 1;

CString keepSecret(const CString& plain) {
  const CString text = plain.IsEmpty() ? CString() : CProfile::Encipher(plain);
  return text.IsEmpty() ? text : mark + text;
}

BOOL isKeptSecret(const CString& stored) { return stored.Left(markLength) == mark; }

CString revealSecret(const CString& stored) {
  if (isKeptSecret(stored)) return CProfile::Decipher(stored.Mid(markLength));
  CString plain;
  if (!stored.IsEmpty()) DecodeBase64(stored, plain);
  return plain;
}
