#include "events/EventTypes.h"

void addEventTypes() {}
