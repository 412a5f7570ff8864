/*
 * Shifts the lines that the engine has drawn on periodic faces by whole rounds, so that their ends
 * lie where the corners of the face do. For each such face `layOnOneRound` collects the edges on
 * its borders and the new ones within. `layLines` takes the places of the corners from the
 * borders, then lays one line after another that hangs on a known corner, and each adds its own
 * ends for the next. The edges are changed in place, so the engine's data sees the new paths.
 */
#include "roundsOnFaces.h"

#include "../shape/edgeOnSurface.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <vector>

namespace kel {

namespace {

struct End
{
  TopoDS_Vertex corner;
  gp_Pnt2d place;
};

// Of an edge on a face; none when it has no place there.
std::vector<End> endsOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last);
  if (path.IsNull())
    return {};
  // `FirstVertex` goes by the direction of the curve and not by the orientation of the edge, so
  // corner and place also belong together on a reversed edge.
  return {{TopExp::FirstVertex(edge), path->Value(first)}, {TopExp::LastVertex(edge), path->Value(last)}};
}

// Where the corners of a round face lie on its surface. Those on its seam have two places.
class CornerPlaces
{
public:
  explicit CornerPlaces(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face)) {}

  void add(const std::vector<End>& ends)
  {
    for (const auto& [corner, place] : ends)
    {
      if (!m_places.IsBound(corner))
        m_places.Bind(corner, {});
      m_places.ChangeFind(corner).push_back(place);
    }
  }

  bool knowsAny(const std::vector<End>& ends) const
  {
    return std::any_of(ends.begin(), ends.end(), [&](const End& end) { return m_places.IsBound(end.corner); });
  }

  // The rounds that bring the most ends to where their corners are; none when they are there.
  gp_Vec2d roundsTo(const std::vector<End>& ends) const
  {
    gp_Vec2d best;
    // Begins with no shift at all, which therefore wins when another brings no more ends to their
    // corners. On a cylinder with a period of 6.283, a line from u = 6.4 to 7.0 whose corners are
    // at 0.117 and 0.717 matches none as it is and both with -6.283, so that is taken.
    int most = countAtCorners(ends, best);
    for (const auto& [corner, place] : ends)
      if (const std::vector<gp_Pnt2d>* const places = m_places.Seek(corner))
        for (const gp_Pnt2d& there : *places)
          if (const gp_Vec2d rounds = roundsBetween(m_surface, place, there); countAtCorners(ends, rounds) > most)
          {
            best = rounds;
            most = countAtCorners(ends, rounds);
          }
    return best;
  }

private:
  int countAtCorners(const std::vector<End>& ends, const gp_Vec2d& rounds) const
  {
    return int(std::count_if(ends.begin(), ends.end(), [&](const End& end) {
      const std::vector<gp_Pnt2d>* const places = m_places.Seek(end.corner);
      return places && std::any_of(places->begin(), places->end(), [&](const gp_Pnt2d& there) {
               return roundsBetween(m_surface, end.place.Translated(rounds), there).Magnitude() == 0;
             });
    }));
  }

  Handle(Geom_Surface) m_surface;
  NCollection_DataMap<TopoDS_Shape, std::vector<gp_Pnt2d>, TopTools_ShapeMapHasher> m_places;
};

using Edges = std::vector<TopoDS_Edge>;

Edges edgesOf(const BOPDS_DS& meetings, const BOPDS_IndexedMapOfPaveBlock& blocks)
{
  Edges edges;
  for (int i = 1; i <= blocks.Extent(); i++)
    if (blocks(i)->HasEdge())
      edges.push_back(TopoDS::Edge(meetings.Shape(blocks(i)->Edge()).Oriented(TopAbs_FORWARD)));
  return edges;
}

// From the borders inwards. Lines that no way leads to stay where they are.
void layLines(const TopoDS_Face& face, const Edges& borders, Edges lines)
{
  CornerPlaces corners(face);
  for (const TopoDS_Edge& border : borders)
  {
    corners.add(endsOf(border, face));
    // A seam has two paths on the face, and the reversed edge gives the other one. Without it,
    // lines that end on that side would be drawn across to the wrong one.
    if (BRep_Tool::IsClosed(border, face))
      corners.add(endsOf(TopoDS::Edge(border.Reversed()), face));
  }
  const auto isReached = [&](const TopoDS_Edge& line) { return corners.knowsAny(endsOf(line, face)); };
  // The search starts afresh each time, as the line just laid may have made others reachable. Each
  // pass removes one line, so it ends. Lines without a path have no ends and are never reached.
  for (auto line = std::find_if(lines.begin(), lines.end(), isReached); line != lines.end();
       line = std::find_if(lines.begin(), lines.end(), isReached))
  {
    if (const gp_Vec2d rounds = corners.roundsTo(endsOf(*line, face)); rounds.Magnitude() > 0)
    {
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(*line, face, first, last);
      // `Translated` makes a new curve, which takes the place of the old path on this face. The
      // curve in space stays as it is.
      BRep_Builder().UpdateEdge(*line, Handle(Geom2d_Curve)::DownCast(path->Translated(rounds)), face,
                                BRep_Tool::Tolerance(*line));
    }
    // Reads the ends again, now at their new places. Taken before the shift, they would lead the
    // next lines to the wrong round.
    corners.add(endsOf(*line, face));
    lines.erase(line);
  }
}

}   // namespace

void layOnOneRound(BOPDS_DS& meetings)
{
  for (int index = 0; index < meetings.NbSourceShapes(); index++)
  {
    // Only faces for which the engine has noted something can have lines to lay.
    if (meetings.Shape(index).ShapeType() != TopAbs_FACE || !meetings.HasFaceInfo(index))
      continue;
    const TopoDS_Face face = TopoDS::Face(meetings.Shape(index).Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Surface surface(face, false);
    if (const BOPDS_FaceInfo& drawn = meetings.FaceInfo(index); surface.IsUPeriodic() || surface.IsVPeriodic())
      layLines(face, edgesOf(meetings, drawn.PaveBlocksOn()), edgesOf(meetings, drawn.PaveBlocksSc()));
  }
}

}   // namespace kel
