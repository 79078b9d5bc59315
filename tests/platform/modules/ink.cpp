extern "C" __attribute__((visibility("default"))) int InkLevel() { return 40; }
