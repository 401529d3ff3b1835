// Where a client finds its server: the settings "connect" (host or host:port) and "serverKey".
#pragma once

#include "net/UdpTransport.h"

UdpClientSetup GameServerAddress();
