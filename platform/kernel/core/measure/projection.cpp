// Curves laid on a body along a direction.
#include "kelMeasure.h"
#include "kelTopo.h"

#include "guarded.h"
#include "rays.h"
#include "solid/shapes.h"
#include "topology.h"

#include "geOcct.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>

using namespace kel;

namespace {

// Lays a curve on a body by sweeping each of its edges into a wall that runs both ways along the
// direction, then cutting the body with all walls at once. The section also holds places that
// other faces of the body hide from the curve, so its edges are sampled and cut down to the parts
// in sight. What remains is joined to wires. Outside the class, the entry point sorts out which
// argument is the body, checks the input and runs the projection under guard.
class Projection
{
public:
  Projection(const Body& body, const TopoDS_Shape& curve, const gp_Dir& direction)
    : m_body(body), m_curve(curve), m_direction(direction)
  {
    // No two places in the common box lie further apart than its diagonal, so twice that reaches
    // past body and curve from anywhere in it. The 1 keeps the length well above zero for tiny
    // input.
    Bnd_Box box = boxOf(body.shape);
    box.Add(boxOf(curve));
    m_reach = 2 * std::sqrt(box.SquareExtent()) + 1;
  }

  Outcome run() const
  {
    const gp_Vec reach = gp_Vec(m_direction) * m_reach;
    std::vector<TopoDS_Shape> curtains;
    for (const TopoDS_Shape& edge : entitiesOf(m_curve, TopAbs_EDGE))
    {
      // Swept along itself, such an edge would give no surface.
      if (isUpright(TopoDS::Edge(edge)))
        continue;   // falls on a point
      // Starting one reach behind and sweeping two, the wall extends equally far to both sides. So
      // the curve is laid on what lies ahead of it and on what lies behind.
      gp_Trsf back;
      back.SetTranslation(-reach);
      curtains.push_back(BRepPrimAPI_MakePrism(edge.Moved(back), reach * 2).Shape());
    }
    Outcome result;
    // An empty compound without an error is the answer when nothing lands on the body.
    result.shape = compoundOf({});
    if (curtains.empty())
      return result;

    BRepAlgoAPI_Section section;
    section.SetArguments(listOf({m_body.shape}));
    section.SetTools(listOf(curtains));
    section.SetNonDestructive(true);
    section.Approximation(true);
    section.Build();
    if (section.HasErrors())
      return failure("the curve cannot be laid on the body");
    Handle(TopTools_HSequenceOfShape) pieces = new TopTools_HSequenceOfShape, wires;
    for (const TopoDS_Shape& edge : entitiesOf(section.Shape(), TopAbs_EDGE))
      if (!isUpright(TopoDS::Edge(edge)))   // where a wall runs along the direction
        for (const TopoDS_Edge& piece : seenFromCurve(TopoDS::Edge(edge)))
          pieces->Append(piece);
    if (pieces->IsEmpty())
      return result;
    // The pieces are joined by position, within 1e-5, and not by shared vertices: those cut anew
    // have vertices of their own.
    ShapeAnalysis_FreeBounds::ConnectEdgesToWires(pieces, 1e-5, false, wires);
    std::vector<TopoDS_Shape> all;
    for (int i = 1; i <= wires->Length(); i++)
      all.push_back(wires->Value(i));
    result.shape = all.size() == 1 ? all[0] : compoundOf(all);
    return result;
  }

private:
  // Only a true line counts, in either sense, since parallel includes opposite.
  bool isUpright(const TopoDS_Edge& edge) const
  {
    const BRepAdaptor_Curve curve(edge);
    return curve.GetType() == GeomAbs_Line && curve.Line().Direction().IsParallel(m_direction, 1e-6);
  }

  // Nothing of the body lies between the curve and this point.
  bool isSeen(const gp_Pnt& point) const
  {
    // The point is at 0 on this line, so crossings and the curve compare by signed distance. With
    // the curve at 10, a crossing at 4 hides the point; those at -4 or 12 do not. Within 1e-5 of
    // either end a crossing is ignored, or the face that holds the point would hide it.
    const gp_Lin line(point, m_direction);
    BRepExtrema_DistShapeShape meeting(BRepBuilderAPI_MakeEdge(line, -m_reach, m_reach).Edge(), m_curve);
    if (!meeting.IsDone() || meeting.NbSolution() < 1)
      return false;
    const double curve = ElCLib::Parameter(line, meeting.PointOnShape1(1)), near = 1e-5;
    for (const Face* face : m_body.faces)
      for (const RayCrossing& crossing : crossingsOf(face->shape, line, -m_reach))
        if (std::abs(crossing.t) > near && crossing.t * curve > 0 && std::abs(crossing.t) < std::abs(curve) - near)
          return false;
    return true;
  }

  // Walks along the edge in sixteenths and halves each step in which sight changes. If the edge is
  // seen up to a share of 0.3, the samples at 0.25 and 0.3125 differ, and the part from 0 to 0.3
  // is kept.
  std::vector<TopoDS_Edge> seenFromCurve(const TopoDS_Edge& edge) const
  {
    constexpr int kSamples = 16;
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    std::vector<TopoDS_Edge> parts;
    const auto at = [&](double share) { return first + (last - first) * share; };
    const auto seen = [&](double share) { return isSeen(curve->Value(at(share))); };
    // Not on the very ends, where the line of sight grazes the next face.
    double from = 0, before = 1e-3;
    bool open = seen(before);
    for (int i = 1; i <= kSamples; i++)
    {
      const double next = i < kSamples ? double(i) / kSamples : 1 - 1e-3;
      if (seen(next) != open)
      {
        // `same` keeps the old state and `other` the new one throughout, so the next part starts
        // on its own side of the change.
        double same = before, other = next;
        for (int halving = 0; halving < 25; halving++)
          (seen((same + other) / 2) == open ? same : other) = (same + other) / 2;
        if (open)
          parts.push_back(BRepBuilderAPI_MakeEdge(curve, at(from), at(other)).Edge());
        from = other;
        open = !open;
      }
      before = next;
    }
    // Sight never changed, so the edge itself can serve uncut.
    if (open && from == 0)
      return {edge};
    if (open)
      parts.push_back(BRepBuilderAPI_MakeEdge(curve, at(from), at(1)).Edge());
    return parts;
  }

  const Body& m_body;
  const TopoDS_Shape& m_curve;
  gp_Dir m_direction;
  double m_reach;
};

}   // namespace

Velt::ErrorStatus VxModeler::VxApp::projectCurveOnBody(BODY* one, BODY* other, const VxGeVector3d& direction,
                                                       ENTITY*& result)
{
  // Callers name the two in either order.
  const Body *body = asBody(one), *curve = asBody(other);
  // After this the body is the one with faces, if either has any. Two without faces are refused
  // below, as are two with.
  if (body && curve && body->faces.empty())
    std::swap(body, curve);
  result = nullptr;
  // Written as a negated comparison so that a length that is no number fails too. A direction of
  // no length cannot be made into a gp_Dir.
  if (!body || !curve || body->faces.empty() || !curve->faces.empty() || curve->edges.empty() ||
      !(direction.length() > gp::Resolution()) || !std::isfinite(direction.length()))
    return Velt::InvalidInput;
  BODY* made = nullptr;
  const ES status = create(made, guarded("projectCurveOnBody", [&] {
                             return Projection(*body, curve->shape, gp_Dir(toGp(direction))).run();
                           }));
  result = made;
  return status;
}
