// The engine's intersection of bodies, with corrections for curves that it misses or damages.
//
// Curves between planes, cylinders, cones, spheres and tori other than conics are traced exactly (implicitCrossing.h). For other
// surfaces, curves that miss their faces are computed again, and so are curves that the engine has lost: a curve has to end
// wherever a border of one face passes through the other (surfaceCrossing.h). A curve that stops just before such a point is
// extended to it, and a curve that comes in two pieces is joined. Circles near the pole of a sphere stay circles and get exact
// pcurves. A curve along a border gets a tolerance so large that the engine recognises both as one.
//
// The engine is given vertices where an edge dips briefly through a face or only touches it (grazes.h). An ellipse is also divided
// where a face crosses it at one of its axes, as a plane through the middle of an inclined hole does. New edges that lie whole
// periods away from the borders of a face are shifted back to them (faceDivider.h).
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

class BodyIntersection : public BOPAlgo_PaveFiller
{
public:
  // Intersects the bodies without changing them. With `addsTorusCircles`, the circle along which a torus touches a plane becomes
  // an edge of both, which separates parts that only touch there. Parts that are nearer to each other than `tolerance` coincide.
  explicit BodyIntersection(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange& = {},
                            bool addsTorusCircles = true, double tolerance = 0);

  bool hasTorusCircle() const { return m_hasTorusCircle; }   // true if such a circle was added

  // Returns faces that may cross another one in a closed curve that is not known. Such a curve lies inside both faces, which is
  // only possible if they are curved enough. Either no curve between the two is known, or the engine had to search for them, as it
  // does on splines, and may have overlooked one.
  TopTools_MapOfShape facesMissingCurves() const;

  // Returns faces that nearly coincide with one of the other body: they are nearer than `distance`, but do not lie on it, and may cross
  // it. There the engine may overlook whole curves.
  TopTools_MapOfShape facesBesideOthers(double distance) const;

  // True if the engine has succeeded, and has found a curve for all faces that cross.
  bool hasAllCurves() const;

protected:
  void PerformEF(const Message_ProgressRange&) override;
  void PerformFF(const Message_ProgressRange&) override;

private:
  bool meetOnlyInBorders(const BOPDS_Pair&) const;   // true if one face meets the other body only in its borders
  void traceCurvesByFormula();                       // traces curves for which the engine would have to search
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> pairsMissingCurves(bool orSearched) const;
  std::vector<TopoDS_Vertex> commonCorners(const BOPDS_InterfFF& meeting) const;
  void removeTinyCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);
  bool replaceTorusCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);
  void refineCurves(BOPDS_InterfFF& meeting, const SurfaceCrossing&);
  void joinCurvePieces(BOPDS_InterfFF& meeting, const SurfaceCrossing&);
  void replaceSphereCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other,
                           const SurfaceCrossing&);
  void addLostCurves(BOPDS_InterfFF& meeting, const SurfaceCrossing&, const TopoDS_Face& one, const TopoDS_Face& other);
  void increaseTolerancesAlongBorders(BOPDS_InterfFF& meeting, const TopoDS_Face& one, const TopoDS_Face& other);

  TopTools_MapOfShape m_bordering;   // faces that meet the other body only in their borders
  bool m_addsTorusCircles, m_hasTorusCircle = false;
};

// Makes a result from the intersection of bodies. If that fails, tries again without the circles along which tori touch planes:
// such a circle may run through a part that has to stay whole, and the engine then finds no solid around it.
Outcome makeFromIntersection(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange&,
                             const std::function<Outcome(const BodyIntersection&)>& make, double tolerance = 0);

// Returns the widest gap between two bodies if the first one is nearly a copy of the other: most of its faces lie on one of the
// other's faces, or are nearer to it than `distance`. Otherwise 0.
double gapToCopy(const TopoDS_Shape& body, const TopoDS_Shape& other, double distance);

// Has the engine build its result from the intersection, and stops it if it does not end.
void buildResult(BOPAlgo_Builder& engine, const BOPAlgo_PaveFiller& intersection);

// An engine that divides faces correctly also where curves touch at a vertex (faceDivider.h).
template<class Engine, bool mayIncreaseTolerances = false>
class WithFaceDivider : public Engine
{
protected:
  void BuildSplitFaces(const Message_ProgressRange& progress) override
  {
    Engine::BuildSplitFaces(progress);
    divideTouchedFaces(*this->myDS, this->myContext, this->myImages, mayIncreaseTolerances);
  }
};

// Divides a body by tools that leave nothing in the result. `intersection` must have been made of the body and all tools.
class BodySplitter : public WithFaceDivider<BOPAlgo_Splitter, true>
{
public:
  BodySplitter(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& tools,
               const BOPAlgo_PaveFiller& intersection);

  bool isDone() const { return !HasErrors() && !myShape.IsNull(); }
};

}   // namespace kel
