// Shows a flange with rounded edges that is changed through its history, a drawing of its section, and a spring as a
// solid.
#pragma once

#include "pictureSheet.h"

void showPart(PictureSheet& sheet, const PictureSheet::Place& part, const PictureSheet::Place& section,
              const PictureSheet::Place& spring);
