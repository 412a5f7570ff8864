// The result of a boolean of solids, put together from the faces that the engine has divided.
//
// To find the solids that these faces form, the engine compares each face of both bodies with all others. But nothing has
// changed away from the curves where the two skins meet: between these, a skin lies inside the other body or outside as a
// whole. So one point tells for a whole area, and the faces that are wanted close by themselves. Where they do not, or
// where skins meet in a way that leaves a choice, `isDone` is false and the engine has to do it.
#pragma once

#include "booleans.h"
#include "meetings.h"

namespace kel {

class Regrouped : public Dividing<BOPAlgo_Builder>
{
public:
  // The bodies as the filler was given them. `slack` is the volume that may be lost when faces are divided.
  Regrouped(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const BOPAlgo_PaveFiller& filler,
            double slack);

  bool isDone() const { return m_isDone; }
  // Whether the engine has lost a part of a curve in which the skins cross.
  bool leavesCurveOpen() const { return m_leavesCurveOpen; }

protected:
  void PerformInternal1(const BOPAlgo_PaveFiller& filler, const Message_ProgressRange&) override;

private:
  struct Skin;
  bool read(const TopoDS_Shape& body, Skin& skin);
  bool isCurveOpen(const Skin& own, const Skin& other) const;
  bool placeAreas(Skin& skin, const Skin& across, const TopoDS_Shape& body);   // that of the other skin
  bool regroup();

  Combine m_operation;
  TopoDS_Shape m_blank, m_tool;
  double m_slack;
  bool m_isDone = false, m_leavesCurveOpen = false;
};

}   // namespace kel
