#include "events/EventTypes.h"

void AddFestivals();  // festival/FestivalTypes.cpp

void addEventTypes() { AddFestivals(); }
