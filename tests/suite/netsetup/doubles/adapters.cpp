// Stands for the DSL driver's own library. The variable ADAPTERS says what the computer has: C a
// network card, D an adapter for dialing, V one for virtual private networks, and 0 nothing.
#include <cstdlib>
#include <cstring>

static const char* next = "";

static const char* adapters() {
  const char* const all = std::getenv("ADAPTERS");
  return all && *all != '0' ? all : "";
}

extern "C" {

int ha_create_object(void** object) {
  static int only;
  *object = &only;
  return std::getenv("ADAPTERS") ? 0 : 1;
}
int ha_execute(void*) { return 0; }
int ha_remove_object(void*) { return 0; }
int ha_get_network_adapter_count(void*, int* count) {
  *count = static_cast<int>(std::strlen(adapters()));
  return 0;
}
int ha_start_enumerate_adapter_info(void*) {
  next = adapters();
  return 0;
}
int ha_get_next_adapter_info(void*, int* kind, char*, char* description, char*, char* fourth,
                             char* fifth, char*, char*, char*, char*) {
  if (!*next) return 1;
  *kind = *next == 'C' ? 1 : 2;
  std::strcpy(description,
              *next == 'V' ? "Microsoft Virtual Private Networking Adapter" : "Adapter");
  std::strcpy(fourth, "TCP/IP");
  std::strcpy(fifth, "0000");
  ++next;
  return 0;
}
int ha_end_enumerate_adapter_info(void*) { return 0; }
int ha_find_pptp_adapter(void*, int* found, char*) {
  *found = std::strchr(adapters(), 'V') != nullptr;
  return 0;
}
void ha_save() {}
void reg_set_binary_multi_word_value() {}
void reg_set_multi_string_value() {}
}
