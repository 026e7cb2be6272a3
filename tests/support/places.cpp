#include "support/places.h"

const std::string programs = PROGRAMS, examples = EXAMPLES, rooms = ROOMS;
