#pragma once

#define IDR_ITEM_STORE 101
