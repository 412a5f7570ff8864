// The work behind `resurface`: a body whose faces have new surfaces, or have gone, is rebuilt from its corners over its edges to
// its faces. Each step reads what the one before has left in `m_rebuild`.
//
// Not for callers: they have resurface.h.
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

// The new surfaces, and longer ones for the faces beside that end before these: splines, and what a spline sweeps, have no more than
// their faces show. They go on as they arrive there, along straight lines. So a cup of free form grows as a round one does.
std::vector<NewSurface> withLongerNeighbours(const TopoDS_Shape& body, std::vector<NewSurface> surfaces);

class Resurfacing
{
public:
  Resurfacing(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces);

  // Strips of faces of which only the line remains where their neighbours meet.
  bool collapse(const std::vector<TopoDS_Shape>& strips);
  // Faces of which only the point remains where all around meet.
  bool shrink(const std::vector<TopoDS_Shape>& faces);

  Outcome run();

private:
  // Corners.
  bool joinCorners(const std::vector<TopoDS_Shape>& vanished, int least = 0);
  bool isRest(const TopoDS_Shape& strip, const std::vector<TopoDS_Shape>& strips) const;
  bool narrow(const TopoDS_Face& strip);
  bool followTwin(const TopoDS_Edge& edge, const TopoDS_Edge& twin);
  const TopTools_ListOfShape& facesOf(const TopoDS_Shape& edge) const;
  Handle(Geom_Surface) surfaceOf(const TopoDS_Shape& face) const;
  SurfaceGaps& gapsTo(const TopoDS_Shape& face);
  bool isAffected(const TopoDS_Shape& edge, const TopTools_ListOfShape& faces) const;
  bool placeCorner(const std::vector<TopoDS_Shape>& vertices);
  std::optional<gp_Pnt> tipAt(const std::vector<TopoDS_Shape>& vertices) const;
  TopoDS_Edge tipEdge(const TopoDS_Edge& vanished) const;
  std::optional<gp_Pnt> onOldEdge(const std::vector<TopoDS_Shape>& corner) const;   // one, or several that become one
  bool isOnWay(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point);
  gp_Trsf commonMotion(const TopTools_ListOfShape& faces) const;
  bool isBetweenForms(const TopoDS_Shape& edge) const;
  bool isSmooth(const TopoDS_Edge& edge);
  bool settle(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& now);

  // Edges and faces (resurfacingEdges.cpp).
  struct Stretch
  {
    Handle(Geom_Curve) curve;
    double first = 0, last = 0;
  };
  bool makeEdge(const TopoDS_Edge& edge);
  bool staysSmooth(const TopoDS_Edge& edge, const Stretch& now);
  static gp_Vec turnOf(const Stretch& loop);
  static bool liesBetween(const Stretch& stretch, const gp_Pnt& from, const gp_Pnt& to);
  static Stretch prolongedTo(const Stretch& before, const gp_Pnt& from, const gp_Pnt& to, double allowed);
  static Stretch circleThrough(const gp_Circ& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                               bool closed);
  Stretch alongSurface(const TopoDS_Edge& border, const gp_Pnt& from, const gp_Pnt& to) const;
  static Stretch overOldPlace(const Stretch& before, const Handle(Geom_Surface) & surface, const gp_Pnt& from,
                              const gp_Pnt& to);
  static Stretch onSurface(const Handle(Geom2d_Curve) & flat, double first, double last,
                           const Handle(Geom_Surface) & surface, const gp_Pnt& from, const gp_Pnt& to);
  bool staysUpright(const TopoDS_Edge& border, const Stretch& now) const;
  std::vector<Handle(Geom_Curve)> linesBetween(const TopoDS_Edge& old) const;
  Stretch crossing(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                   bool closed) const;
  Stretch followed(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to) const;
  bool liesOnBoth(const TopoDS_Edge& old, const Stretch& stretch, double tolerance);

  // Faces.
  void makeFace(const TopoDS_Face& old);
  void putOnSurface(const TopoDS_Edge& old, const TopoDS_Face& face, const TopoDS_Face& fresh) const;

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
  OfShape<std::shared_ptr<SurfaceGaps>> m_gaps;   // to those that were looked at
  OfShape<gp_Trsf> m_motions;                     // of faces
  OfShape<bool> m_smooth;                         // edges looked at
  OfShape<gp_Pnt> m_places;                       // of corners that are known
  TopTools_MapOfShape m_moving;                   // faces with others than their old surfaces
  TopTools_MapOfShape m_leading;                  // faces that lead their borders
  TopTools_MapOfShape m_gone, m_vanished;         // strips that are taken away, and edges with them
  OfShape<TopoDS_Shape> m_twins;                  // the second border of a strip to the first
  OfShape<TopTools_ListOfShape> m_between;        // of the first one
  TopTools_MapOfShape m_done;
  TopTools_MapOfShape m_loose;   // edges known only to within a tolerance
  bool m_hasFreeForms = false;   // among the new surfaces: their corners follow one border
  bool m_anyMoved = false;
  const char* m_why = "";
};

}   // namespace kel
