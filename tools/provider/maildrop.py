"""Messages that wait for their readers: one file each, in a folder for each mailbox."""
import hashlib
import os
import threading
import time


class Maildrops:
    def __init__(self, folder):
        self._folder = folder
        self._lock = threading.Lock()
        self._count = 0

    def deliver(self, mailbox, message):
        """Takes the message over; it is there whole or not at all."""
        folder = self._folder_of(mailbox)
        with self._lock:
            self._count += 1
            name = f"{time.time_ns():020}-{self._count:06}.eml"
        path = os.path.join(folder, name)
        try:
            with open(path + ".new", "wb") as file:
                file.write(message)
            os.replace(path + ".new", path)
        except OSError:  # the disk is full
            os.unlink(path + ".new")
            raise

    def waiting(self, mailbox):
        """The files of all messages, oldest first."""
        folder = self._folder_of(mailbox)
        return [os.path.join(folder, name) for name in sorted(os.listdir(folder))
                if name.endswith(".eml")]

    def _folder_of(self, mailbox):
        # Mailboxes are checked names, but a name never leads out of the folder.
        name = mailbox if mailbox.strip(".") and "/" not in mailbox else "_"
        folder = os.path.join(self._folder, name)
        os.makedirs(folder, mode=0o700, exist_ok=True)
        return folder


def unique_id(path):
    return hashlib.sha1(os.path.basename(path).encode()).hexdigest()
