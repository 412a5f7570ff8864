// A surface that follows the curve it was turned from, and the circle that cuts a hole into it.
#pragma once

void showSurfaces();
