#include "hiddenLines.h"

#include "solid/shapes.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <HLRAlgo_Projector.hxx>
#include <HLRBRep_Algo.hxx>
#include <HLRBRep_HLRToShape.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <set>

namespace kel {
namespace {

constexpr double kSmoothAngle = 1e-3;

using Curves = std::set<const Geom_Curve*>;

struct Placed
{
  TopoDS_Shape shape;
  Curves edges;   // of those that callers see
};

const Handle(Geom_Curve) curveOf(const TopoDS_Shape& edge, double& first, double& last)
{
  return BRep_Tool::Curve(TopoDS::Edge(edge), first, last);
}

// A copy: the search writes into what it is given.
Placed place(const PlacedBody& one)
{
  BRepBuilderAPI_Transform copy(one.body->shape, one.placement, true);
  Placed placed{copy.Shape(), {}};
  double first, last;
  for (const Edge* edge : one.body->edges)
    placed.edges.insert(curveOf(copy.ModifiedShape(edge->shape), first, last).get());
  BRepLib::EncodeRegularity(placed.shape, kSmoothAngle);
  return placed;
}

// Every piece runs on the curve of its edge. So a seam, which callers do not see, is known by its curve, and so is an
// outline that an edge shows already.
void collect(const TopoDS_Shape& found, SeenPiece::Kind kind, bool visible, size_t body, const Curves& edges,
             std::vector<SeenPiece>& pieces)
{
  for (const TopoDS_Shape& edge : entitiesOf(found, TopAbs_EDGE))
  {
    double first, last;
    const Handle(Geom_Curve) curve = curveOf(edge, first, last);
    if (curve.IsNull() || last - first <= Precision::PConfusion() ||
        (edges.count(curve.get()) != 0) == (kind == SeenPiece::outline))
      continue;
    // A smooth edge along the outline is found as an edge and once more as a smooth one.
    const bool known = std::any_of(pieces.begin(), pieces.end(), [&](const SeenPiece& piece) {
      return piece.curve.curve == curve && piece.visible == visible && first < piece.curve.last &&
             piece.curve.first < last;
    });
    if (!known)
      pieces.push_back({{curve, first, last}, kind, visible, body});
  }
}

}   // namespace

std::vector<SeenPiece> piecesSeen(const std::vector<PlacedBody>& bodies, const gp_Dir& toViewer)
{
  std::vector<Placed> placed;
  Handle(HLRBRep_Algo) search = new HLRBRep_Algo;
  for (const PlacedBody& one : bodies)
  {
    placed.push_back(place(one));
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
        collect(found.CompoundOfEdges(placed[body].shape, type, visible, true), kind, visible, body, placed[body].edges,
                pieces);
      };
      take(HLRBRep_Sharp, SeenPiece::edge);
      take(HLRBRep_Rg1Line, SeenPiece::smoothEdge);
      take(HLRBRep_RgNLine, SeenPiece::smoothEdge);
      take(HLRBRep_OutLine, SeenPiece::outline);
    }
  return pieces;
}

}   // namespace kel
