// What pages and programs share of the web: addresses, cookies, the page cache, error numbers.
#pragma once

#include "platform/internet/addresses.h"
#include "platform/internet/cookies.h"
#include "platform/internet/internet_errors.h"
#include "platform/internet/page_cache.h"
