#include "platform/kernel/kernel.h"
#include "tests/platform/modules/colour.h"

// The same name and another size as in the paint module.
class Colour : public AnyColour {
 public:
  std::string name() const override { return "print " + std::string(density_, '#'); }

 private:
  std::size_t density_ = 3;
};

extern "C" {
int InkLevel();

AnyColour* MakeColour() { return new Colour; }
const char* NameOfColour() { return "print"; }
int UseInk() { return InkLevel(); }
}
