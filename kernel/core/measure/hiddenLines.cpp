#include "hiddenLines.h"

#include "bisection.h"
#include "lineOverlaps.h"
#include "magnifier.h"
#include "occluders.h"
#include "pictureLine.h"
#include "seamVertices.h"
#include "shape/shapes.h"
#include "silhouettes.h"
#include "spans.h"
#include "tolerances.h"
#include "windings.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_Surface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace kel {
namespace {

// An edge is visible if one of its faces is visible right beside it. An outline is visible if nothing hides the places right
// outside of its face. So no line of sight starts on a face or runs along one.
//
// The constants are the distances of these places, for bodies about 100 in size: from an edge along the face, from there along the
// normal, and from an outline to its sides.
constexpr double kAside = 1e-3, kAbove = 1e-4, kOutside = 1e-2;
constexpr double kWorkSize = 100;   // approximate size to which the bodies are scaled
constexpr double kFacing = 1e-7;    // cosine between normal and view direction below which a face is seen edge-on

// A face in the vicinity of one of its edges.
class Flank
{
public:
  Flank(const TopoDS_Face& face, const TopoDS_Edge& use, bool isOpen)
    : m_surface(BRep_Tool::Surface(face)), m_isOpen(isOpen), m_isTurned(face.Orientation() == TopAbs_REVERSED),
      m_isBack(use.Orientation() == TopAbs_REVERSED)
  {
    double first, last;
    m_place = BRep_Tool::CurveOnSurface(use, face, first, last);
  }

  bool isKnown() const { return !m_place.IsNull(); }

  // True for cubic patches, of which bodies from smooth meshes consist.
  bool isPatch() const
  {
    const Handle(Geom_BSplineSurface) spline = Handle(Geom_BSplineSurface)::DownCast(m_surface);
    return !spline.IsNull() && spline->UDegree() == 3 && spline->VDegree() == 3;
  }

  // Returns the outward normal at the edge, not normalized.
  gp_Vec normal(double t) const { return normalAt(m_place->Value(t)).second; }

  // Returns a point of the face at a small distance from the edge, and the outward normal there. `along` is the tangent of the
  // edge. Nothing if the surface is degenerate.
  std::optional<std::pair<gp_Pnt, gp_Dir>> beside(double t, const gp_Vec& along, double distance = kAside) const
  {
    const gp_Pnt2d edge = m_place->Value(t);
    const auto [point, du, dv] = tangentPlaneAt(*m_surface, edge);
    const gp_Vec into =
      du.Crossed(dv).Crossed(m_isTurned == m_isBack ? along : -along);   // a face is left of its borders
    const auto step =
      into.Magnitude() < gp::Resolution() ? std::nullopt : parameterStep(du, dv, into.Normalized() * distance);
    if (!step)
      return {};
    const auto [aside, normal] = normalAt(edge.Translated(*step));
    if (normal.Magnitude() < gp::Resolution())
      return {};
    return std::pair(aside, gp_Dir(normal));
  }

  // Returns the cosine between the outward normal and the direction to the viewer. If the face is seen edge-on at the edge itself,
  // normals beside the edge are used, up to the first that is not perpendicular to the view. It may be some way off: a face whose
  // curvature begins at the edge hardly turns at first. Elsewhere these normals are not used: a face that turns away close to the
  // edge would seem to do so at the edge.
  double turned(double t, const gp_Vec& along, const View& view) const
  {
    if (const gp_Vec there = normal(t); there.Magnitude() > gp::Resolution())
      if (const double cosine = gp_Dir(there).Dot(view.toViewer()); std::abs(cosine) > kParallel)
        return cosine;
    for (const double distance : {kAside, 10 * kAside, 100 * kAside})
      if (const auto place = beside(t, along, distance))
        if (const double cosine = place->second.Dot(view.toViewer()); std::abs(cosine) > kFacing)
          return cosine;
    return 0;
  }
  // Returns 1 if the face is turned to the viewer, -1 if it is turned away, 0 if it is seen edge-on.
  int facing(double t, const gp_Vec& along, const View& view) const
  {
    const double cosine = turned(t, along, view);
    return cosine > kFacing ? 1 : cosine < -kFacing ? -1 : 0;
  }
  // True if this side of the face can be visible. Of a sheet both sides can.
  bool isVisibleSide(int facing) const { return facing > 0 || (m_isOpen && facing < 0); }

  // Returns a point beside the edge, slightly above the side of the face that the viewer sees. A line of sight can start there.
  // Nothing if the face is seen edge-on, or is turned away and belongs to a solid.
  std::optional<gp_Pnt> lookout(double t, const gp_Vec& along, const View& view) const
  {
    const int side = facing(t, along, view);
    const auto place = isVisibleSide(side) ? beside(t, along) : std::nullopt;
    if (!place)
      return {};
    return place->first.Translated(gp_Vec(place->second) * (side * kAbove));
  }

private:
  std::pair<gp_Pnt, gp_Vec> normalAt(const gp_Pnt2d& at) const
  {
    const auto [point, du, dv] = tangentPlaneAt(*m_surface, at);
    return {point, m_isTurned ? dv.Crossed(du) : du.Crossed(dv)};
  }

  Handle(Geom_Surface) m_surface;
  Handle(Geom2d_Curve) m_place;
  bool m_isOpen, m_isTurned, m_isBack;
};

// A curved face of a solid. It consists of pieces, because only one piece of a long face has to be searched for a point.
class SolidFace
{
public:
  explicit SolidFace(const std::vector<TopoDS_Shape>& pieces)
  {
    for (const TopoDS_Shape& piece : pieces)
    {
      m_pieces.push_back({boxOf(piece), new ShapeAnalysis_Surface(surfaceWithin(TopoDS::Face(piece))),
                          piece.Orientation() == TopAbs_REVERSED});
      m_pieces.back().box.Enlarge(kOnFace);
    }
  }

  // True if the face is concave along the line of sight that touches it at this point. The line then runs inside the solid.
  bool isConcaveTowards(const gp_Pnt& point, const gp_Dir& toViewer) const
  {
    constexpr double kLeastBend = 1e-5;   // of bodies about 100 in size
    for (const auto& [box, surface, isTurned] : m_pieces)
    {
      if (m_pieces.size() > 1 && box.IsOut(point))   // a torus is never divided, and its box may be too small
        continue;
      const gp_Pnt2d place = surface->ValueOfUV(point, Precision::Confusion());
      gp_Pnt there;
      gp_Vec du, dv, duu, dvv, duv;
      surface->Surface()->D2(place.X(), place.Y(), there, du, dv, duu, dvv, duv);
      const std::optional<gp_Vec2d> step = parameterStep(du, dv, toViewer);
      if (!step || there.Distance(point) > kOnFace)
        continue;
      const double u = step->X(), v = step->Y();
      const gp_Dir outward = isTurned ? dv.Crossed(du) : du.Crossed(dv);
      return (duu * (u * u) + duv * (2 * u * v) + dvv * (v * v)).Dot(outward) > kLeastBend;
    }
    return false;
  }

private:
  struct Piece
  {
    Bnd_Box box;
    Handle(ShapeAnalysis_Surface) surface;
    bool isTurned;
  };
  static constexpr double kOnFace = 1e-3;   // silhouettes of bodies about 100 in size are more exact

  // Returns the surface of the face; of a spline only the part with the face, which may be small.
  static Handle(Geom_Surface) surfaceWithin(const TopoDS_Face& face)
  {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    if (Handle(Geom_BSplineSurface)::DownCast(surface).IsNull() || surface->IsUPeriodic() || surface->IsVPeriodic())
      return surface;
    double u0, u1, v0, v1, fromU, toU, fromV, toV;
    surface->Bounds(u0, u1, v0, v1);
    BRepTools::UVBounds(face, fromU, toU, fromV, toV);
    u0 = std::max(u0, fromU), u1 = std::min(u1, toU), v0 = std::max(v0, fromV), v1 = std::min(v1, toV);
    return u0 < u1 && v0 < v1 ? Handle(Geom_Surface)(new Geom_RectangularTrimmedSurface(surface, u0, u1, v0, v1))
                              : surface;
  }

  std::vector<Piece> m_pieces;
};

// Returns the same vector for a direction and for its opposite, because silhouettes are the same from both sides.
gp_Vec fromOneSide(const gp_Dir& toViewer)
{
  constexpr double kClear = 0.5;   // one of the three coordinates is always larger
  for (int i = 1; i <= 3; ++i)
    if (std::abs(toViewer.Coord(i)) > kClear)
      return gp_Vec(toViewer) * std::copysign(1, toViewer.Coord(i));
  return toViewer;
}

// Returns the curve. If it is a whole closed spline, it becomes periodic, so that pieces of it can extend across its start.
Handle(Geom_Curve) ringOf(const Handle(Geom_Curve) & curve, double first, double last)
{
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
  if (spline.IsNull() || spline->IsPeriodic() || !spline->IsClosed() || first != spline->FirstParameter() ||
      last != spline->LastParameter())
    return curve;
  const Handle(Geom_BSplineCurve) ring = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
  ring->SetPeriodic();
  return Handle(Geom_Curve)(ring);
}

// Returns the transformation that brings the bodies to the origin and to a standard size. Elsewhere, and on small bodies, lines
// would get lost within the tolerances.
gp_Trsf toWorkPlace(const Bnd_Box& box)
{
  gp_Trsf move, resize;
  if (box.IsVoid() || box.IsOpen())
    return move;
  move.SetTranslation(gp_Vec((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / -2));
  if (const double size = std::sqrt(box.SquareExtent()); size > Precision::Confusion())
    resize.SetScaleFactor(std::exp2(std::round(std::log2(kWorkSize / size))));   // a power of two loses no digits
  return resize * move;
}

// Reduces the tolerances of a body that was enlarged. They have grown with it, and its faces would reach beyond their loops.
void sharpen(const TopoDS_Shape& copy, const gp_Trsf& toWork)
{
  constexpr double kVague = 1e-4;   // largest tolerance that is kept, for gaps that are really there
  constexpr double kMuch = 100;     // scale factor beyond which the old tolerances say nothing
  if (toWork.ScaleFactor() > kMuch)
    recalculateTolerances(copy);
  else if (toWork.ScaleFactor() > 1)   // a copy that was not enlarged may share its edges with the body
    ShapeFix_ShapeTolerance().LimitTolerance(copy, Precision::Confusion(), kVague);
}

struct Line
{
  CurvePiece curve;
  DrawingPiece::Kind kind;
  size_t body;
  std::vector<Flank> flanks;                    // the faces beside an edge
  std::shared_ptr<const SolidFace> solidFace;   // of an outline: the face, when it belongs to a solid
};

class Picture
{
public:
  explicit Picture(const gp_Dir& toViewer) : m_view(toViewer), m_picture(toViewer), m_occluders(m_view) {}

  void add(const PlacedBody& one, size_t index, const gp_Trsf& toWork)
  {
    BRepBuilderAPI_Transform copy(one.body->shape, toWork * one.placement);
    const TopoDS_Shape shape = copy.Shape();
    sharpen(shape, toWork);
    const TopTools_MapOfShape open = mapOf(entitiesOf(shape, TopAbs_FACE, TopAbs_SOLID));
    TopTools_IndexedMapOfShape edges;
    for (const Edge* edge : one.body->edges)
      edges.Add(copy.ModifiedShape(edge->shape));
    for (const gp_Pnt& corner : seamVerticesOf(shape, edges))
      m_seamVertices.push_back(corner);
    std::vector<std::vector<Flank>> flanks(size_t(edges.Extent()));
    for (const TopoDS_Shape& known : entitiesOf(shape, TopAbs_FACE))
    {
      const TopoDS_Face& face = TopoDS::Face(known);
      const bool isOpen = open.Contains(face);
      const std::vector<TopoDS_Shape> pieces = entitiesOf(divideWindingFaces(face), TopAbs_FACE);
      for (const TopoDS_Shape& piece : pieces)
        m_occluders.add(TopoDS::Face(piece));
      for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
        if (const int edge = edges.FindIndex(use.Current()))
          if (const Flank flank(face, TopoDS::Edge(use.Current()), isOpen); flank.isKnown())
            flanks[edge - 1].push_back(flank);
      const auto solidFace = isOpen ? nullptr : std::make_shared<const SolidFace>(pieces);
      for (const CurvePiece& piece : silhouettesOf(FacePatch(face), {fromOneSide(m_view.toViewer()), {}}))
        m_lines.push_back({piece, DrawingPiece::outline, index, {}, solidFace});
    }
    for (int i = 1; i <= edges.Extent(); ++i)
    {
      double first, last;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edges(i)), first, last);
      if (curve.IsNull())
        continue;
      std::vector<Flank>& sides = flanks[i - 1];
      const DrawingPiece::Kind kind =
        isSmooth(sides, curve, first, last) ? DrawingPiece::smoothEdge : DrawingPiece::edge;
      m_lines.push_back({{ringOf(curve, first, last), first, last}, kind, index, std::move(sides), nullptr});
    }
  }

  std::vector<DrawingPiece> drawn(Drawn what)
  {
    struct Part
    {
      DrawingPiece piece;
      size_t line;
      double length;
      std::vector<LineOverlaps::Range> shown;
    };
    std::vector<Part> parts;
    const std::vector<std::vector<DrawingPiece>> lines = linesDivided();
    const auto isWanted = [&](const DrawingPiece& piece) {
      const bool isSmooth = piece.kind == DrawingPiece::smoothEdge;
      return what == Drawn::visibleSmoothEdges ? piece.visible && isSmooth : !isSmooth;
    };
    for (size_t i = 0; i < lines.size(); ++i)
      for (const DrawingPiece& piece : lines[i])
      {
        constexpr double kDot = 1e-3;
        const double length = m_shown[i].length(piece.curve.first, piece.curve.last);
        if (isWanted(piece) && (length > kDot || lines[i].size() == 1))
          parts.push_back({piece, i, length, {}});
      }
    std::vector<Part*> order;
    for (Part& part : parts)
      order.push_back(&part);
    std::stable_sort(order.begin(), order.end(), [](const Part* a, const Part* b) {
      return a->piece.visible != b->piece.visible ? a->piece.visible : a->length > b->length + kArrived;
    });
    LineOverlaps overlaps(m_shown);
    for (Part* const part : order)
      part->shown = overlaps.claimUncovered(part->line, {part->piece.curve.first, part->piece.curve.last});
    for (size_t i = 0, next = 0; i < parts.size(); i = next)
    {
      while (next < parts.size() && parts[next].line == parts[i].line)
        ++next;
      if (const Part& one = parts[i], &other = parts[next - 1];
          next - i > 1 && one.piece.visible == other.piece.visible && one.piece.kind == other.piece.kind)
        joinOverStart(m_shown[one.line], parts[i].shown, parts[next - 1].shown);
    }
    std::vector<DrawingPiece> all;
    for (const Part& part : parts)
      for (const auto& [first, last] : part.shown)
      {
        all.push_back(part.piece);
        all.back().curve.first = first;
        all.back().curve.last = last;
      }
    return joinDrawingPiecesAt(m_seamVertices, std::move(all));
  }

private:
  // Joins the first and the last piece of a closed line that is smooth at its start: the place where it starts is arbitrary.
  static void joinOverStart(const PictureLine& line, std::vector<LineOverlaps::Range>& first,
                            std::vector<LineOverlaps::Range>& last)
  {
    const double start = line.nodes.front().t, end = line.nodes.back().t;
    if (first.empty() || last.empty() || first.front().first != start || last.back().second != end ||
        !line.curve.IsPeriodic() || std::abs(end - start - line.curve.Period()) > kRounding * (end - start))
      return;
    const gp_Vec2d on = line.derivative(start + kRounding * (end - start)),
                   before = line.derivative(end - kRounding * (end - start));
    if (on.Dot(before) <= 0 || std::abs(on.Crossed(before)) > kSmoothAngle * on.Magnitude() * before.Magnitude())
      return;
    last.back().second = first.front().second + (end - start);
    first.erase(first.begin());
  }

  // Returns the approximate size of everything that is drawn. It does not depend on the position or orientation of the bodies, so
  // tolerances have the same effect in each view.
  double size() const
  {
    std::vector<gp_XYZ> points;
    gp_XYZ middle;
    for (const Line& line : m_lines)
      for (const double t : eachDivided({line.curve.first, line.curve.last}, 8))
      {
        points.push_back(line.curve.curve->Value(t).XYZ());
        middle += points.back();
      }
    middle /= double(std::max<size_t>(points.size(), 1));
    double reach = 0;
    for (const gp_XYZ& point : points)
      reach = std::max(reach, (point - middle).Modulus());
    return reach > Precision::Confusion() ? 2 * reach : kWorkSize;
  }

  // Fills m_shown, and returns the pieces of each line in it.
  std::vector<std::vector<DrawingPiece>> linesDivided()
  {
    m_picture = View(m_view.toViewer(), kWorkSize / size());
    std::vector<const Line*> lines;
    for (const Line& line : m_lines)
      if (PictureLine flat(m_picture, GeomAdaptor_Curve(line.curve.curve, line.curve.first, line.curve.last));
          !flat.isPoint())
      {
        m_shown.push_back(std::move(flat));
        lines.push_back(&line);
      }
    std::vector<std::vector<double>> cuts = crossingParametersOf(m_shown);
    std::vector<std::vector<DrawingPiece>> all;
    for (size_t i = 0; i < lines.size(); ++i)
    {
      addFacingChanges(*lines[i], m_shown[i], cuts[i]);
      all.push_back(divide(*lines[i], m_shown[i], std::move(cuts[i])));
    }
    return all;
  }

  // Returns the angle at which two faces meet, or pi if one of them has no normal there.
  static double kinkAt(const std::vector<Flank>& sides, double t)
  {
    const gp_Vec own = sides[0].normal(t), other = sides[1].normal(t);
    return own.Magnitude() > gp::Resolution() && other.Magnitude() > gp::Resolution() ? own.Angle(other) : M_PI;
  }

  // True if the faces meet like patches of a smooth mesh: almost tangent in the middle of their common curve, but perhaps not near
  // its ends. The edge may be a part of that curve.
  static bool areOfSmoothMesh(const std::vector<Flank>& sides, const Handle(Geom_Curve) & curve)
  {
    constexpr double kInMiddle = 0.005;
    return sides[0].isPatch() && sides[1].isPatch() && !Handle(Geom_BSplineCurve)::DownCast(curve).IsNull() &&
           kinkAt(sides, (curve->FirstParameter() + curve->LastParameter()) / 2) <= kInMiddle;
  }

  static bool isSmooth(const std::vector<Flank>& sides, const Handle(Geom_Curve) & curve, double first, double last)
  {
    if (sides.size() != 2)
      return false;
    constexpr double kInSmoothMesh = 0.1;
    const double most = areOfSmoothMesh(sides, curve) ? kInSmoothMesh : kSmoothAngle;
    const auto isSmoothAt = [&](double share) { return kinkAt(sides, first + share * (last - first)) <= most; };
    return isSmoothAt(0.1) && isSmoothAt(0.5) && isSmoothAt(0.9);
  }

  // Adds the parameters at which a face beside an edge turns away from the viewer.
  void addFacingChanges(const Line& line, const PictureLine& shown, std::vector<double>& cuts) const
  {
    for (const Flank& flank : line.flanks)
    {
      const auto faces = [&](double t) { return flank.turned(t, line.curve.curve->DN(t, 1), m_view) > 0; };
      for (size_t i = 1; i < shown.nodes.size(); ++i)
      {
        const double from = shown.nodes[i - 1].t, to = shown.nodes[i].t;
        const auto isSame = [&, before = faces(from)](double t) { return faces(t) == before; };
        if (!isSame(to))
          cuts.push_back(bisected(from, to, isSame).second);
      }
    }
  }

  bool isSeen(const Line& line, double t)
  {
    const auto [point, along] = tangentAt(*line.curve.curve, t);
    if (line.kind != DrawingPiece::outline)
      return std::any_of(line.flanks.begin(), line.flanks.end(),
                         [&](const Flank& flank) {
                           const std::optional<gp_Pnt> from = flank.lookout(t, along, m_view);
                           return from && !m_occluders.isHidden(*from);
                         }) ||
             (line.flanks.empty() && !m_occluders.isHidden(point));
    // Test a line of sight on both sides of the outline. One starts beside the face, the other within the body or behind the sheet.
    gp_Vec aside = along.Crossed(m_view.toViewer());
    if (aside.Magnitude() < gp::Resolution())
      return !m_occluders.isHidden(point);
    aside = aside.Normalized() * kOutside;
    return (!m_occluders.isHidden(point.Translated(aside)) || !m_occluders.isHidden(point.Translated(-aside))) &&
           !(line.solidFace && line.solidFace->isConcaveTowards(point, m_view.toViewer()));
  }

  // A smooth edge is an outline if its two faces are turned to different sides there. This holds for faces turned away from the
  // viewer as well: hidden lines are those that a viewer behind the bodies would see.
  DrawingPiece::Kind kindAt(const Line& line, double t) const
  {
    if (line.kind != DrawingPiece::smoothEdge)
      return line.kind;
    const gp_Vec along = line.curve.curve->DN(t, 1);
    const Flank &one = line.flanks[0], &other = line.flanks[1];
    return one.facing(t, along, m_view) != other.facing(t, along, m_view) ? DrawingPiece::outline
                                                                          : DrawingPiece::smoothEdge;
  }

  std::vector<DrawingPiece> divide(const Line& line, const PictureLine& shown, std::vector<double> cuts)
  {
    const auto [curve, first, last] = line.curve;
    // A piece is tested at one place, where another line might just touch it. This is most likely in the middle, for parts are
    // often symmetric, so other places are chosen. Long edges are tested at two places, and at a third one if these differ. For
    // outlines that would take too long.
    const auto isPartSeen = [&](double from, double to) {
      constexpr double kLong = 5;   // in a picture about 100 in size
      const auto isSeenAt = [&](double share) { return isSeen(line, from + share * (to - from)); };
      const bool isVisible = isSeenAt(0.43),
                 isSure = line.kind == DrawingPiece::outline || shown.length(from, to) < kLong;
      return isSure || isSeenAt(0.62) == isVisible ? isVisible : isSeenAt(0.31);
    };
    const double least = kSameShare * (last - first);
    cuts.push_back(last);
    std::sort(cuts.begin(), cuts.end());
    std::vector<DrawingPiece> parts;
    double from = first;
    for (const double to : cuts)
    {
      if (to - from < least)
        continue;
      const bool isVisible = isPartSeen(from, to);
      const DrawingPiece::Kind kind = kindAt(line, (from + to) / 2);
      if (!parts.empty() && parts.back().visible == isVisible && parts.back().kind == kind)
        parts.back().curve.last = to;
      else
        parts.push_back({{curve, from, to}, kind, isVisible, line.body});
      from = to;
    }
    if (!parts.empty())
      parts.back().curve.last = last;
    return parts;
  }

  View m_view, m_picture;   // the second one scaled to kWorkSize
  Occluders m_occluders;
  std::vector<gp_Pnt> m_seamVertices;
  std::vector<Line> m_lines;
  std::vector<PictureLine> m_shown;   // all lines except those seen end on
};

}   // namespace

// Works on copies at the origin in a standard size, and moves the pieces back to the bodies.
std::vector<DrawingPiece> piecesDrawn(const std::vector<PlacedBody>& bodies, const gp_Dir& toViewer, Drawn what)
{
  Bnd_Box box;
  for (const PlacedBody& one : bodies)
    box.Add(boxOf(one.body->shape).Transformed(one.placement));
  const gp_Trsf toWork = toWorkPlace(box);
  Picture picture(toViewer);
  for (size_t i = 0; i < bodies.size(); ++i)
    picture.add(bodies[i], i, toWork);
  std::vector<DrawingPiece> pieces = picture.drawn(what);
  for (DrawingPiece& piece : pieces)
    piece.curve = piece.curve.transformed(toWork.Inverted());
  return pieces;
}

}   // namespace kel
