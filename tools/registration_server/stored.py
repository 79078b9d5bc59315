"""Files that are whole whenever somebody reads them, also after the computer has crashed."""
import json
import os
import sys


def write_file(path, text):
    temporary = f"{path}.new"
    with open(os.open(temporary, os.O_WRONLY | os.O_CREAT | os.O_TRUNC, 0o600), "w",
              encoding="utf-8") as file:
        file.write(text)
        file.flush()
        os.fsync(file.fileno())
    os.replace(temporary, path)


def read_json(path):
    """None for a file that is missing, or damaged: such a one is kept under another name."""
    try:
        with open(path, encoding="utf-8") as file:
            return json.load(file)
    except FileNotFoundError:
        return None
    except ValueError:
        os.replace(path, f"{path}.damaged")
        print(f"{path} is damaged. It is {os.path.basename(path)}.damaged now.", file=sys.stderr)
        return None
