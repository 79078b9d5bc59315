// The networking parts of Windows 95, 98 and ME, as their registry tells of them.
#pragma once

bool HasRemoteAccess();
bool HasDialUpAdapter();
bool HasNetworkClient();
// An adapter for dialing that TCP/IP isn't bound to is forgotten, so that Windows installs both
// anew.
bool HasTcpIp();
