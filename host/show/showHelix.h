// Makes a spring as a helix entity, saves it, reads it back and adds a picture of it.
#pragma once

#include "pictureSheet.h"

void showHelix(PictureSheet& sheet, const PictureSheet::Place& place);
