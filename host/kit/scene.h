// scene.h
//
// What a VxGiRecorder has recorded, projected onto a screen as triangles and lines. The screen's unit is that of the
// drawing.
#pragma once

#include "giRecorder.h"

#include <array>
#include <vector>

struct Color
{
  double red = 0, green = 0, blue = 0;
};

// A point on the screen. Depth grows towards the viewer and is linear along every line and face, also in perspective.
struct Spot
{
  double x = 0, y = 0, depth = 0;
};

struct Triangle
{
  std::array<Spot, 3> corners;
  std::array<VxGeVector3d, 3> normals;   // of the surface, in the screen's coordinate system
  Color color;
};

struct Line
{
  Spot from, to;
  Color color;
};

struct Scene
{
  std::vector<Triangle> triangles;
  std::vector<Line> lines;   // a point is a line of length zero
};

Scene sceneOf(const VxGiRecorder& picture, const VxGiViewport& view);
