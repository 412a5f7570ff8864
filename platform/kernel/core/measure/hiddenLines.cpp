#include "hiddenLines.h"

#include "shape/shapes.h"
#include "tolerances.h"
#include "windings.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineSurface.hxx>
#include <HLRAlgo_Projector.hxx>
#include <HLRBRep_Algo.hxx>
#include <HLRBRep_HLRToShape.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace kel {
namespace {

// The curves of edges. The search makes the edges anew and only passes their geometry on, and of geometry that serves edges
// at several places each edge has a curve of its own.
class Curves
{
public:
  struct Course
  {
    TopLoc_Location place;
    Handle(Geom_Curve) curve;   // there
    bool isShown = false;       // of an edge that callers see
  };

  // The same one for every piece of an edge.
  Course& of(const TopoDS_Shape& shape, double& first, double& last)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    TopLoc_Location place;
    std::vector<Course>& known = m_known[BRep_Tool::Curve(edge, place, first, last)];
    const auto same = std::find_if(known.begin(), known.end(), [&](const Course& one) { return one.place == place; });
    return same != known.end() ? *same : known.emplace_back(Course{place, BRep_Tool::Curve(edge, first, last), false});
  }

private:
  std::map<Handle(Geom_Curve), std::vector<Course>> m_known;
};

struct Placed
{
  TopoDS_Shape shape;
  Curves curves;
};

// A copy: the search writes into what it is given.
Placed place(const PlacedBody& one, const gp_Trsf& toWork)
{
  BRepBuilderAPI_Transform copy(one.body->shape, toWork * one.placement, true);
  Placed placed{copy.Shape(), {}};
  const Handle(ShapeBuild_ReShape) pieces = cutWindings(placed.shape);
  for (const Edge* edge : one.body->edges)
  {
    double first, last;
    const TopoDS_Shape copied = copy.ModifiedShape(edge->shape);
    for (const TopoDS_Shape& piece : entitiesOf(pieces.IsNull() ? copied : pieces->Apply(copied), TopAbs_EDGE))
      placed.curves.of(piece, first, last).isShown = true;
  }
  for (const TopoDS_Shape& shape : entitiesOf(placed.shape, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    TopLoc_Location location;
    // On spline surfaces that close, the search overlooks outlines until they are told to be periodic.
    if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face, location)); !spline.IsNull())
    {
      if (spline->IsUClosed() && !spline->IsUPeriodic())
        spline->SetUPeriodic();
      if (spline->IsVClosed() && !spline->IsVPeriodic())
        spline->SetVPeriodic();
    }
    // What made a seam may have taken a corner for smooth.
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), face))
        BRep_Builder().Continuity(TopoDS::Edge(edge), face, face, GeomAbs_C0);
  }
  BRepLib::EncodeRegularity(placed.shape, kSmoothAngle);
  return placed;
}

// A seam, which callers do not see, is known by its curve, and so is an outline that an edge shows already.
void collect(const TopoDS_Shape& found, SeenPiece::Kind kind, bool visible, size_t body, Curves& curves,
             std::vector<SeenPiece>& pieces)
{
  for (const TopoDS_Shape& edge : entitiesOf(found, TopAbs_EDGE))
  {
    double first, last;
    const Curves::Course& course = curves.of(edge, first, last);
    if (course.curve.IsNull() || last - first <= Precision::PConfusion() ||
        course.isShown == (kind == SeenPiece::outline))
      continue;
    // A smooth edge along the outline is found as an edge and once more as a smooth one.
    const bool known = std::any_of(pieces.begin(), pieces.end(), [&](const SeenPiece& piece) {
      return piece.curve.curve == course.curve && piece.visible == visible && first < piece.curve.last &&
             piece.curve.first < last;
    });
    if (!known)
      pieces.push_back({{course.curve, first, last}, kind, visible, body});
  }
}

// Around the origin and in one size: on small bodies, and far away, the search loses lines.
gp_Trsf toWorkPlace(const std::vector<PlacedBody>& bodies)
{
  constexpr double kGoodSize = 100;
  Bnd_Box box;
  for (const PlacedBody& one : bodies)
    box.Add(boxOf(one.body->shape).Transformed(one.placement));
  gp_Trsf move, resize;
  if (box.IsVoid() || box.IsOpen())
    return move;
  move.SetTranslation(gp_Vec((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / -2));
  if (const double size = std::sqrt(box.SquareExtent()); size > Precision::Confusion())
    resize.SetScaleFactor(std::exp2(std::round(std::log2(kGoodSize / size))));   // no digit changes
  return resize * move;
}

}   // namespace

std::vector<SeenPiece> piecesSeen(const std::vector<PlacedBody>& bodies, const gp_Dir& toViewer)
{
  const gp_Trsf toWork = toWorkPlace(bodies), back = toWork.Inverted();
  std::vector<Placed> placed;
  Handle(HLRBRep_Algo) search = new HLRBRep_Algo;
  for (const PlacedBody& one : bodies)
  {
    placed.push_back(place(one, toWork));
    search->Add(placed.back().shape, 0);
  }
  search->Projector(HLRAlgo_Projector(gp_Ax2(gp::Origin(), toViewer)));
  search->Update();
  search->Hide();

  HLRBRep_HLRToShape found(search);
  std::vector<SeenPiece> pieces;
  for (size_t body = 0; body < placed.size(); body++)
    for (bool visible : {true, false})
    {
      const auto take = [&](HLRBRep_TypeOfResultingEdge type, SeenPiece::Kind kind) {
        collect(found.CompoundOfEdges(placed[body].shape, type, visible, true), kind, visible, body,
                placed[body].curves, pieces);
      };
      take(HLRBRep_Sharp, SeenPiece::edge);
      take(HLRBRep_Rg1Line, SeenPiece::smoothEdge);
      take(HLRBRep_RgNLine, SeenPiece::smoothEdge);
      take(HLRBRep_OutLine, SeenPiece::outline);
    }
  for (SeenPiece& piece : pieces)
  {
    CurvePiece& line = piece.curve;
    line.first = line.curve->TransformedParameter(line.first, back);
    line.last = line.curve->TransformedParameter(line.last, back);
    line.curve = Handle(Geom_Curve)::DownCast(line.curve->Transformed(back));
  }
  return pieces;
}

}   // namespace kel
