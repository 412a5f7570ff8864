// Makes a surface that follows the curve it was revolved from and the circle that trims a hole into it.
#pragma once

#include "pictureSheet.h"

void showSurfaces(PictureSheet& sheet, const PictureSheet::Place& place);
