// A spring as a helix of a drawing: saved, read again and pictured.
#pragma once

#include "pictureSheet.h"

void showHelix(PictureSheet& sheet, const PictureSheet::Place& place);
