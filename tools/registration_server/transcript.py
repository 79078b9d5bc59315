"""A session as text: "C" lines came from the client, "S" lines went to it, "-" lines tell the rest.

"C*" and "S*" mark lines whose value was enciphered. Secrets show as asterisks.
"""
import re

END = "- end"
SECRET_FIELDS = re.compile(
    r"((?:^|[=|])(?:PASSWORD|TRYPASSWORD|CREDITCARDNUMBER|ABANUMBER|BANKACCOUNTNUMBER)=).+", re.I)
URL_PASSWORD = re.compile(r"(://[^:/@|]*:)[^@|]+(@)")


def masked(line):
    return URL_PASSWORD.sub(r"\1***\2", SECRET_FIELDS.sub(r"\1***", line))


class Transcript:
    """Writes one session's file, line by line while it runs."""

    def __init__(self, path):
        self._file = open(path, "w", encoding="utf-8", newline="\n")

    def received(self, line, enciphered):
        self._write("C*" if enciphered else "C", line)

    def sent(self, keyword, data, enciphered):
        self._write("S*" if enciphered and data and keyword != "OK" else "S",
                    f"{keyword}={data}" if data else keyword)

    def note(self, text):
        self._write("-", text)

    def close(self):
        self._file.write(END + "\n")
        self._file.close()

    def _write(self, mark, line):
        readable = re.sub(r"[\x00-\x1f\x7f]", lambda c: f"\\x{ord(c[0]):02x}", masked(line))
        self._file.write(f"{mark} {readable}\n")
        self._file.flush()
