"""The SMTP server: takes messages for the provider's own mailboxes."""
import asyncio
import threading
from email.utils import formatdate

from aiosmtpd.smtp import SMTP

LARGEST_MESSAGE = 20 * 1024 * 1024


class Delivery:
    """What aiosmtpd asks while it talks with a client."""

    def __init__(self, subscribers, maildrops):
        self._subscribers = subscribers
        self._maildrops = maildrops

    async def handle_RCPT(self, server, session, envelope, address, options):
        if not self._subscribers.mailbox_of(address):
            return f"550 {address} is no mailbox of {self._subscribers.domain}"
        envelope.rcpt_tos.append(address)
        return "250 OK"

    async def handle_DATA(self, server, session, envelope):
        trace = (f"Return-Path: <{envelope.mail_from}>\r\n"
                 f"Received: from {session.host_name} by {self._subscribers.domain}; "
                 f"{formatdate(localtime=True)}\r\n").encode("latin-1", "replace")
        mailboxes = {self._subscribers.mailbox_of(address) for address in envelope.rcpt_tos}
        try:
            for mailbox in filter(None, mailboxes):
                self._maildrops.deliver(mailbox, trace + envelope.content)
        except OSError:  # whoever sends it tries again
            return "452 there is no room for the message now"
        return "250 delivered"


class SmtpServer:
    def __init__(self, subscribers, maildrops, port):
        self._loop = asyncio.new_event_loop()
        delivery = Delivery(subscribers, maildrops)

        def session():
            return SMTP(delivery, hostname=subscribers.domain, ident="Quorvanta mail",
                        data_size_limit=LARGEST_MESSAGE, loop=self._loop)
        server = self._loop.run_until_complete(
            self._loop.create_server(session, "127.0.0.1", port))
        self.server_address = server.sockets[0].getsockname()

    def serve_forever(self):
        self._loop.run_forever()
