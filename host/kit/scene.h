// scene.h
//
// What a recorder holds, as triangles and lines on a screen. The screen's unit is that of the drawing.
#pragma once

#include "giRecorder.h"

#include <array>
#include <vector>

struct Color
{
  double red = 0, green = 0, blue = 0;
};

// Depth grows towards the viewer and runs evenly along every line and face.
struct Spot
{
  double x = 0, y = 0, depth = 0;
};

struct Triangle
{
  std::array<Spot, 3> corners;
  std::array<VxGeVector3d, 3> normals;   // of the surface, along the axes of the screen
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
  std::vector<Line> lines;   // a point is a line of no length
};

Scene sceneOf(const VxGiRecorder& picture, const VxGiViewport& view);
