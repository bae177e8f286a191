// What the program can do: the universe "Showroom" with a board. You play on a copy, which goes when the program ends.
#include "Support/Demo.h"

int main(int argc, char** argv) {
  Ivra::Testing::Demo demo(argc, argv);
  return demo.Run({}, {"kova://openproject?path=Local//Showroom/Welcome"});
}
