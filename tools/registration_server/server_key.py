"""The key pair for which clients wrap the keys of their sessions. It is made at the first start, so that
no two computers have the same."""
import json
import os
import re
import subprocess

from stored import read_json, write_file

PUBLIC_EXPONENT = 17


class ServerKey:
    def __init__(self, folder):
        file = os.path.join(folder, "key.json")
        numbers = read_json(file)
        if not numbers:
            numbers = made_pair()
            write_file(file, json.dumps(numbers))
        self.public = numbers["modulus"]  # as text, 256 digits
        self._modulus, self._exponent = (int(numbers[name], 16) for name in ("modulus", "exponent"))

    def opened(self, number):
        """The 128 bytes that a client has wrapped; nothing when the number is no work of this key."""
        if number >= self._modulus:
            return b""
        return pow(number, self._exponent, self._modulus).to_bytes(128, "big")


def made_pair():
    def openssl(*arguments, text=None):
        return subprocess.run(["openssl", *arguments], input=text, check=True, encoding="ascii",
                              stdout=subprocess.PIPE, stderr=subprocess.DEVNULL).stdout

    pair = openssl("genpkey", "-algorithm", "RSA", "-pkeyopt", "rsa_keygen_bits:1024",
                   "-pkeyopt", f"rsa_keygen_pubexp:{PUBLIC_EXPONENT}")
    numbers = re.findall(":([0-9A-F]+)$", openssl("asn1parse", text=openssl(
        "rsa", "-traditional", text=pair)), re.MULTILINE)
    _, modulus, _, exponent = numbers[:4]
    return {"modulus": modulus.lower(), "exponent": exponent.lower()}
