// A static object of a library that is never destroyed, since other static objects and threads may
// use it to the very end. Its memory goes with the library.
#pragma once

namespace basekit {

template <class T>
union Lasting {
  Lasting() : object() {}
  ~Lasting() {}

  T object;
};

}  // namespace basekit
