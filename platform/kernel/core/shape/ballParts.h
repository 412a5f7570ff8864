// Faces on a ball.
//
// Its seam and poles may lie anywhere. Where they meet the border of a face, they divide it, and callers would see a corner
// that nobody has made.
#pragma once

#include "edgeSides.h"

#include <TopoDS_Face.hxx>
#include <gp_Sphere.hxx>

#include <functional>
#include <vector>

namespace kel {

// Wherever its poles are for each of them.
bool lieOnOneBall(const TopoDS_Face&, const TopoDS_Face&);

// Makes a face of a surface out of its borders; null when they do not enclose what they should.
using Enclose = std::function<TopoDS_Shape(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders)>;

// The part of a ball within borders, on a surface whose seam divides none of them. Null where there is none. The ends of its
// old seam are corners only if others of the body end there. For halves that surely come to one face more places are tried.
TopoDS_Shape partOfBall(const gp_Sphere&, std::vector<TopoDS_Shape> borders, const std::vector<TopoDS_Shape>& oldSeam,
                        const EdgesAtCorners&, const Enclose&, bool areHalves = false);

}   // namespace kel
