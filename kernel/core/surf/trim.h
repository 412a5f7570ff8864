// Sheets that are cut by other sheets and by projected curves, and the choice of the pieces that are kept.
#pragma once

#include "outcome.h"

#include <gp_Pnt.hxx>
#include <gp_Trsf.hxx>
#include <gp_Vec.hxx>

#include <functional>
#include <optional>
#include <vector>

namespace kel {

// A sheet or a curve that cuts. A curve cuts like the sheet that it sweeps over along its projection, in both directions. The
// normal of this sheet is the cross product of the projection and the curve's tangent: seen against the projection, it points to
// the left of the curve.
struct TrimTool
{
  TopoDS_Shape shape;
  bool isCurve = false;
  gp_Vec projection;   // direction in which a curve is projected
};

// A tool that borders on a piece.
struct TrimBound
{
  size_t tool;
  size_t face;   // index among the faces of the tool
  double side;   // positive where its normal points into the piece

  struct Edge
  {
    TopoDS_Shape shape;
    size_t face;   // the face of the tool that made it
  };
  std::vector<Edge> edges;   // where it borders on the piece

  bool isOnNormalSide() const { return side > 0; }
};

struct TrimPiece
{
  std::vector<TopoDS_Shape> faces;
  std::vector<TrimBound> bounds;   // each tool once
};

struct TrimPieces
{
  Outcome state;   // a failure, or the whole sheet with all cuts in it and its history
  std::vector<TrimPiece> pieces;
  std::vector<char> missesSheet;   // for each tool: true if it does not cut into the sheet
  // For each tool: true if it was left out, because it ends within the sheet and divides nothing.
  std::vector<char> endsInside;
};

// Cuts the sheet and passes the pieces to `use`. They have been moved to where it suits the engine (see workpiece.h), by the
// transformation `there`. The outcome of `use` is moved back.
Outcome cutApart(const TopoDS_Shape& sheet, const std::vector<TrimTool>& tools,
                 const std::function<Outcome(const TrimPieces&, const gp_Trsf& there)>& use);

// Returns the pieces that lie on the wanted side of every tool at their borders. A border made by face j of tool i is listed in
// `made` with index i and part j, whichever faces of the sheet it runs through.
Outcome keepPiecesOnSides(const TrimPieces& pieces, const std::vector<bool>& onNormalSide);

size_t pieceAt(const TrimPieces& pieces, const gp_Pnt& point);   // the nearest one

// Returns the point in which the line of sight through a picked point meets the sheet, the nearest one if there are several. Of two
// that are equally near, it is the one on the side of the viewer, to whom `view` points. Nothing if the line misses the sheet, or
// `view` has no length.
std::optional<gp_Pnt> pickedPointOn(const TopoDS_Shape& sheet, const gp_Pnt& pick, const gp_Vec& view);

}   // namespace kel
