// The class library without its windows.
#pragma once

#include "platform/classlib/archive.h"
#include "platform/classlib/collections.h"
#include "platform/classlib/command_line.h"
#include "platform/classlib/exception.h"
#include "platform/classlib/file.h"
#include "platform/classlib/module.h"
#include "platform/classlib/object.h"
#include "platform/classlib/string.h"
#include "platform/classlib/sync.h"
#include "platform/classlib/time.h"
