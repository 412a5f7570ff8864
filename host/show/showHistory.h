// Makes a solid with a history, saves it, changes one of its steps after reading it back, and cuts it open with a live
// section.
#pragma once

#include "pictureSheet.h"

void showHistory(PictureSheet& sheet, const PictureSheet::Place& place);
