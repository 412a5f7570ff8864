// Sheets cut by other sheets and by projected curves, of which some pieces stay.
#pragma once

#include "outcome.h"

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

// A curve cuts as the sheet that it sweeps along its projection, both ways. Its normal is the projection times the way of
// the curve: what lies on that side lies to the left, seen against the projection.
struct TrimTool
{
  TopoDS_Shape shape;
  bool         isCurve = false;
  gp_Vec       projection;  // of a curve
};

// A tool that borders on a piece.
struct TrimBound
{
  size_t       tool;
  TopoDS_Shape face;  // of the tool; null for a curve
  bool         onNormalSide;
};

struct TrimPiece
{
  std::vector<TopoDS_Shape> faces;
  std::vector<TrimBound>    bounds;  // each tool once
};

struct TrimPieces
{
  Outcome                state;  // a failure, or the whole sheet with all cuts in it and its history
  std::vector<TrimPiece> pieces;
};

TrimPieces cutApart(const TopoDS_Shape& sheet, const std::vector<TrimTool>& tools);

size_t pieceAt(const TrimPieces& pieces, const gp_Pnt& point);  // the nearest one

}  // namespace kel
