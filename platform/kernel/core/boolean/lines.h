// Straight lines through two solids and what is made of them: where each enters and leaves which.
#pragma once

#include "../shape/lineSearch.h"
#include "../shape/shapes.h"

#include <BOPAlgo_Builder.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Lin.hxx>

#include <array>
#include <deque>
#include <memory>
#include <vector>

namespace kel {

// Along no axis and no diagonal.
inline const gp_Dir kDirections[] = {{0.227, 0.391, 0.892},
                                     {0.871, -0.263, 0.415},
                                     {-0.337, 0.879, 0.338},
                                     {0.619, 0.533, -0.577},
                                     {-0.741, -0.189, 0.644}};

using Filled = std::array<int, 2>;   // how often blank and tool have a place inside

struct Side
{
  TopoDS_Face face;   // forward
  Box box;
  Filled change;   // for who comes in against the normal
  std::shared_ptr<BRepAdaptor_Surface> surface;
  std::shared_ptr<LineSearch> search;   // for surfaces without a formula
};

struct Stretch
{
  double from, to;
  Filled filled;
};

class Lines
{
public:
  // Of what the engine was given, it knows the boxes.
  Lines(const TopoDS_Shape& blank, const TopoDS_Shape& tool, const BOPAlgo_Builder& engine);

  // Empty when the line cannot be trusted: it passed a border.
  std::vector<Stretch> along(const gp_Lin& line);

private:
  void add(const TopoDS_Shape& body, size_t which);
  void cross(Side& side, const gp_Lin& line, std::vector<std::pair<double, Filled>>& crossings);

  const BOPAlgo_Builder& m_engine;
  std::deque<Side> m_sides;
  TopTools_DataMapOfShapeInteger m_positions;
};

}   // namespace kel
