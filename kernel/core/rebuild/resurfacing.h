// The implementation of `resurface`: a body whose faces have new surfaces or are removed is rebuilt, first its vertices, then its
// edges, then its faces. Each step reads what the previous one has left in `m_rebuild`.
//
// Callers use resurface.h instead.
#pragma once

#include "rebuild.h"
#include "resurface.h"
#include "surfaceGap.h"

#include "../shape/edgeSides.h"

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <TopTools_MapOfShape.hxx>
#include <gp_Circ.hxx>

#include <memory>
#include <optional>

namespace kel {

// Returns the new surfaces, and extended ones for neighbours that would end before they reach these: spline surfaces, and surfaces
// swept by a spline, usually end at the edges of their face. They are extended along straight lines.
std::vector<NewSurface> withLongerNeighbours(const TopoDS_Shape& body, std::vector<NewSurface> surfaces);

class Resurfacing
{
public:
  Resurfacing(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces);

  // Removes strips of faces, so that only the edge remains in which the neighbours of each meet.
  bool collapseToEdges(const std::vector<TopoDS_Shape>& strips);
  // Removes faces, so that only the point remains in which all faces around each meet.
  bool shrinkToPoints(const std::vector<TopoDS_Shape>& faces);

  Outcome run();
  // False if `run` has failed for a reason that does not depend on where seams and poles lie.
  bool areSeamsToBlame() const { return m_areSeamsToBlame; }

private:
  // Vertices.
  bool joinVertices(const std::vector<TopoDS_Shape>& vanished, int least = 0);
  bool continuesLargerStrip(const TopoDS_Shape& strip, const std::vector<TopoDS_Shape>& strips) const;
  bool collapseStrip(const TopoDS_Face& strip);
  bool replaceByTwin(const TopoDS_Edge& edge, const TopoDS_Edge& twin);
  const TopTools_ListOfShape& facesOf(const TopoDS_Shape& edge) const;
  Handle(Geom_Surface) surfaceOf(const TopoDS_Shape& face) const;
  SurfaceGaps& gapsTo(const TopoDS_Shape& face);
  bool isAffected(const TopoDS_Shape& edge, const TopTools_ListOfShape& faces) const;
  bool placeVertex(const std::vector<TopoDS_Shape>& vertices);
  std::optional<gp_Pnt> apexAt(const std::vector<TopoDS_Shape>& vertices) const;
  TopoDS_Edge apexEdge(const TopoDS_Edge& vanished) const;
  // `corner` and `vertices` hold one vertex, or several that become one.
  std::optional<gp_Pnt> alongEdge(const std::vector<TopoDS_Shape>& corner) const;
  bool isOnOldCurves(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point);
  gp_Trsf commonMotion(const TopTools_ListOfShape& faces) const;
  bool isBetweenKeptFreeForms(const TopoDS_Shape& edge) const;
  bool isSmooth(const TopoDS_Edge& edge);
  bool moveVertices(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point);

  // Edges and faces (resurfacingEdges.cpp).
  struct Stretch
  {
    Handle(Geom_Curve) curve;
    double first = 0, last = 0;
  };
  bool rebuildEdge(const TopoDS_Edge& edge);
  bool staysSmooth(const TopoDS_Edge& edge, const Stretch& now);
  static gp_Vec turningAxisOf(const Stretch& loop);
  static bool connectsPoints(const Stretch& stretch, const gp_Pnt& from, const gp_Pnt& to);
  static Stretch prolongedTo(const Stretch& before, const gp_Pnt& from, const gp_Pnt& to, double allowed);
  static Stretch circleThrough(const gp_Circ& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                               bool closed);
  Stretch fromOldPcurve(const TopoDS_Edge& border, const gp_Pnt& from, const gp_Pnt& to) const;
  static Stretch projectedBetween(const Stretch& before, const Handle(Geom_Surface) & surface, const gp_Pnt& from,
                                  const gp_Pnt& to);
  static Stretch fromPcurve(const Handle(Geom2d_Curve) & flat, double first, double last,
                            const Handle(Geom_Surface) & surface, const gp_Pnt& from, const gp_Pnt& to);
  bool movesPerpendicularly(const TopoDS_Edge& border, const Stretch& now) const;
  bool touchWithinEdge(const TopoDS_Edge& edge) const;
  Handle(Geom_Curve) seamNow(const TopoDS_Edge& old) const;
  std::vector<Handle(Geom_Curve)> surfaceIntersections(const TopoDS_Edge& old) const;
  Stretch intersectionPart(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                           bool closed) const;
  Stretch tracedIntersection(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to) const;
  bool liesOnSurfacesBeside(const TopoDS_Edge& old, const Stretch& stretch, double tolerance);

  // Faces.
  void rebuildFace(const TopoDS_Face& old);
  void addPcurves(const TopoDS_Edge& old, const TopoDS_Face& face, const TopoDS_Face& fresh) const;

  bool fail(const char* why)
  {
    m_why = why;
    return false;
  }

  TopoDS_Shape m_body;
  Rebuild m_rebuild;
  FacesAtEdges m_facesAt;
  TopTools_IndexedDataMapOfShapeListOfShape m_facesAround, m_edgesAround;   // of vertices
  OfShape<Handle(Geom_Surface)> m_surfaces;
  OfShape<std::shared_ptr<SurfaceGaps>> m_gaps;   // distances from the surfaces of faces, once needed
  OfShape<gp_Trsf> m_motions;                     // of faces
  OfShape<bool> m_smooth;                         // whether the faces at an edge are tangent, once known
  OfShape<gp_Pnt> m_places;                       // of vertices whose new position is given
  TopTools_MapOfShape m_moving;                   // faces with a new surface that is not only extended
  TopTools_MapOfShape m_withFollowingEdges;       // faces whose free edges follow their vertices
  TopTools_MapOfShape m_gone, m_vanished;         // removed faces, and edges that vanish with them
  OfShape<TopoDS_Shape> m_twins;                  // from the second long edge of a strip to the first
  OfShape<TopTools_ListOfShape> m_between;   // from the first long edge of a strip to the faces that will meet there
  TopTools_MapOfShape m_done;
  TopTools_MapOfShape m_approximated;   // edges whose curve is only an approximation
  bool m_hasFreeForms = false;          // a face that gets a new surface had a spline or swept one
  bool m_anyMoved = false, m_areSeamsToBlame = true;
  const char* m_why = "";
};

}   // namespace kel
