// svgPicture.h
//
// Turns what a recorder holds into a picture that any browser shows: shaded faces, and in front of them the lines that
// can be seen. Which of two faces lies in front is decided where they overlap on the screen.
//
//   VxGiRecorder picture;
//   picture.regenType(VxGi::kShaded).viewport(&view).draw(solid);
//   std::ofstream("part.svg") << svgPicture(picture, view);
#pragma once

#include "giRecorder.h"

#include <string>

// Faces are expected to be convex, as those of bodies and meshes are. The size is the picture's width in pixels; the
// height follows from what there is to be seen.
std::string svgPicture(const VxGiRecorder& picture, const VxGiViewport& view, int size = 900);
