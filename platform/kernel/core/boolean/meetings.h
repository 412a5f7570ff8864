// Where two bodies meet, as the engine finds it, and what it loses there put right.
//
// Where planes, cylinders, cones, balls and rings cross in other curves than lines and circles, these are followed exactly
// (formCrossing.h). Of other surfaces, curves that miss their faces are found anew, and so are those that the engine has lost
// on their way: where a border of one face passes the other, a curve has to end (surfaceCrossing.h). One that stops just
// before such a place is led there, and one that is handed out in two pieces is joined. Circles that come near the pole of a
// ball stay circles and get their exact places on it. A curve along a border is told to be that border.
//
// Where an edge dips through a face and comes back at once, or only touches it, it is told so (grazes.h). So is an ellipse that a
// face crosses at one of its axes, as a plane through the middle of a slanting hole does. New edges that lie whole turns away from
// the borders of a round face are brought back to them (faceDivider.h).
#pragma once

#include "faceDivider.h"
#include "outcome.h"

#include <BOPAlgo_PaveFiller.hxx>
#include <BOPAlgo_Splitter.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Vertex.hxx>

#include <functional>
#include <vector>

class BOPDS_InterfFF;
class BOPDS_Pair;
class BRepAdaptor_Surface;

namespace kel {

class SurfaceCrossing;

class Meetings : public BOPAlgo_PaveFiller
{
public:
  // Leaves the bodies as they are. Where a ring lies on a plane they share a circle, which parts what only touches there.
  explicit Meetings(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange& = {},
                    bool knowsRingsOnPlanes = true);

  bool hasRingOnPlane() const { return m_hasRingOnPlane; }   // and knows it

  // Faces between which a curve may be missing: one that closes within both, for they are bent enough for that. Either no curve
  // of the two is known, or the engine had to search for them, as it does on splines, and may have overlooked one.
  TopTools_MapOfShape unmetFaces() const;

  // Whether the engine has come to its end, and no faces cross of which it knows no curve.
  bool areAllFound() const;

protected:
  void PerformEF(const Message_ProgressRange&) override;
  void PerformFF(const Message_ProgressRange&) override;

private:
  bool isBordering(const BOPDS_Pair&) const;   // one of both has nothing but borders in common with the other body
  void followByFormula();                      // what the engine need not search for then
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> unmetPairs(bool orSearched) const;
  std::vector<TopoDS_Vertex> commonCorners(const BOPDS_InterfFF& meeting) const;
  void dropSpecks(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);
  bool layRing(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);
  void refine(BOPDS_InterfFF& meeting, const SurfaceCrossing&);
  void joinPieces(BOPDS_InterfFF& meeting, const SurfaceCrossing&);
  void layOnBalls(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other,
                  const SurfaceCrossing&);
  void addLostCurves(BOPDS_InterfFF& meeting, const SurfaceCrossing&, const TopoDS_Face& one, const TopoDS_Face& other);
  void layOnBorders(BOPDS_InterfFF& meeting, const TopoDS_Face& one, const TopoDS_Face& other);

  TopTools_MapOfShape m_bordering;   // faces that meet the other body in borders alone
  bool m_knowsRingsOnPlanes, m_hasRingOnPlane = false;
};

// What is made of bodies by where they meet. The circle of a ring on a plane may also go through what is one: the engine finds no
// solid around that, and all is made again without the circle.
Outcome whateverTouches(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange&,
                        const std::function<Outcome(const Meetings&)>& make);

// What the engine makes of them. It is stopped where it would not end.
void putTogether(BOPAlgo_Builder& engine, const BOPAlgo_PaveFiller& meetings);

// An engine that divides faces better on which lines touch (faceDivider.h).
template<class Engine, bool mayWiden = false>
class Dividing : public Engine
{
protected:
  void BuildSplitFaces(const Message_ProgressRange& progress) override
  {
    Engine::BuildSplitFaces(progress);
    divideTouchedFaces(*this->myDS, this->myContext, this->myImages, mayWiden);
  }
};

// A body divided by others, of which nothing stays in the result. The meetings have to know all of these.
class Splitting : public Dividing<BOPAlgo_Splitter, true>
{
public:
  Splitting(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& tools, const BOPAlgo_PaveFiller& meetings);

  bool isDone() const { return !HasErrors() && !myShape.IsNull(); }
};

}   // namespace kel
