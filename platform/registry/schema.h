// Library-internal: the tables of the registry's file.
#pragma once

namespace platform::registry {

// The salvage copies rows with SELECT * and lists the columns of keys in order, so a change of
// columns must be made there too. Its INSERT OR IGNORE relies on the unique constraints to skip
// what is already present. AUTOINCREMENT never gives a deleted key's number again, so an open key
// can't come to mean another one.
inline constexpr char schema[] = R"(
CREATE TABLE keys(
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  parent INTEGER NOT NULL,
  path TEXT NOT NULL UNIQUE,         -- lower case, from the root
  name TEXT NOT NULL,                -- as it was spelled
  class TEXT NOT NULL,
  written INTEGER NOT NULL,          -- FILETIME
  read_only INTEGER NOT NULL,
  security BLOB,
  -- How often its sub keys, its values and its security changed. A deleted key leaves its
  -- counts to the key above it, so a branch's sums only grow.
  name_changes INTEGER NOT NULL DEFAULT 0,
  value_changes INTEGER NOT NULL DEFAULT 0,
  other_changes INTEGER NOT NULL DEFAULT 0);
CREATE INDEX keys_in_order ON keys(parent);
CREATE TABLE items(
  key INTEGER NOT NULL,
  place INTEGER NOT NULL,            -- in the order of their making
  folded TEXT NOT NULL,              -- the name in lower case
  name TEXT NOT NULL,
  type INTEGER NOT NULL,
  data BLOB NOT NULL,
  PRIMARY KEY(key, place),
  UNIQUE(key, folded)) WITHOUT ROWID;
PRAGMA user_version=1;
)";

}  // namespace platform::registry
