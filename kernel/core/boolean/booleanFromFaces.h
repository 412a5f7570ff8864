// The result of a boolean of solids, assembled from the faces that the engine has divided.
//
// To find the solids that these faces form, the engine compares each face of both bodies with all others. But between the curves in
// which the bodies cross, connected faces of one body lie all inside the other one or all outside. So one point decides for a whole
// area, and the faces of the result form closed shells by themselves. If they do not, or if the bodies meet in a way that leaves a
// choice, `isDone` is false and the engine has to assemble the solids.
#pragma once

#include "bodyIntersection.h"
#include "booleans.h"

namespace kel {

class BooleanFromFaces : public WithFaceDivider<BOPAlgo_Builder>
{
public:
  // `blank` and `tool` are the bodies that were intersected, and `near` contains the faces that nearly coincide with one of the other
  // body. `slack` is the volume that may be lost when faces are divided.
  BooleanFromFaces(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                   const BodyIntersection& intersection, const TopTools_MapOfShape& near, double slack);

  bool isDone() const { return m_isDone; }
  // True if the engine has lost a part of a curve in which the bodies cross.
  bool hasIncompleteCurve() const { return m_hasIncompleteCurve; }
  // True if connected faces lie partly inside the other body and partly outside: the engine has overlooked a whole curve. May also be
  // true if `isDone` is false.
  bool missesCurve() const { return m_missesCurve; }
  // Returns the faces that belong to the result, even if they do not form closed shells. Empty if they are not known.
  const std::vector<TopoDS_Shape>& chosenFaces() const { return m_chosen; }

protected:
  void PerformInternal1(const BOPAlgo_PaveFiller& filler, const Message_ProgressRange&) override;

private:
  struct Skin;
  bool collectFaces(const TopoDS_Shape& body, Skin& skin);
  bool isCurveIncomplete(const Skin& own, const Skin& other) const;
  bool classifyAreas(Skin& skin, const Skin& across);
  bool assembleResult();

  Combine m_operation;
  TopoDS_Shape m_blank, m_tool;
  double m_slack;
  const TopTools_MapOfShape& m_near;
  std::vector<TopoDS_Shape> m_chosen;
  bool m_isDone = false, m_hasIncompleteCurve = false, m_missesCurve = false;
};

}   // namespace kel
