// A solid that remembers how it was made: changed by one of its steps after the file, and cut open by a live section.
#pragma once

#include "pictureSheet.h"

void showHistory(PictureSheet& sheet, const PictureSheet::Place& place);
