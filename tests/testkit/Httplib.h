#pragma once
// The system's library was built with TLS. Without this its classes are smaller here than there, and it writes behind them.

#define CPPHTTPLIB_OPENSSL_SUPPORT
#include <httplib.h>
