// A part that people know: a flange with rounded edges that knows its steps, a drawing of its section, and a spring.
#pragma once

#include "pictureSheet.h"

void showPart(PictureSheet& sheet, const PictureSheet::Place& part, const PictureSheet::Place& section,
              const PictureSheet::Place& spring);
