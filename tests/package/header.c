/* The public header compiles alone, as strict C. */
#include "kro.h"
