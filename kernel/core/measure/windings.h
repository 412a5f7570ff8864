// Divides faces that wind around an axis several times, like those of springs and threads.
//
// Operations that compare each face with all others skip most pairs because their bounding boxes are apart. The box of a whole
// spring overlaps with everything.
#pragma once

#include "../outcome.h"

#include <ShapeUpgrade_SplitSurface.hxx>
#include <TopTools_MapOfShape.hxx>

namespace kel {

// Returns the shape with its faces divided by the tool. The outcome has no history if no face was divided.
Outcome divideFaces(const TopoDS_Shape& shape, const Handle(ShapeUpgrade_SplitSurface) & tool);

// Divides the winding faces of a shape into pieces of about a third of a turn. Returns the shape itself if there are none.
TopoDS_Shape divideWindingFaces(const TopoDS_Shape& shape);

// A body whose winding faces are divided while an operation combines it with another body: the engine searches a whole face for
// each point. If both bodies have such a face in common, nothing is divided, so that the engine recognizes it as the same.
class WindingDivision
{
public:
  WindingDivision(const TopoDS_Shape& body, const TopoDS_Shape& other);

  const TopoDS_Shape& body() const { return m_body; }
  const TopoDS_Shape& divided() const { return m_divided.shape; }   // the body itself if nothing was divided

  // Takes the outcome of an operation on the divided body and joins the pieces of each face again. Fails if some stay apart.
  Outcome rejoined(Outcome result) const;

private:
  TopoDS_Shape m_body;
  Outcome m_divided;
  TopTools_MapOfShape m_cuts;   // edges of m_divided at which faces were divided
};

}   // namespace kel
