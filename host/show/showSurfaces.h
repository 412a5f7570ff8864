// A surface that follows the curve it was turned from, and the circle that cuts a hole into it.
#pragma once

#include "pictureSheet.h"

void showSurfaces(PictureSheet& sheet, const PictureSheet::Place& place);
