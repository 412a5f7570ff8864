// Bodies divided by others, of which nothing stays in the result. Faces on which lines touch are divided as in booleans
// (faceDivider.h).
#pragma once

#include <BOPAlgo_PaveFiller.hxx>
#include <BOPAlgo_Splitter.hxx>

#include <vector>

namespace kel {

class Splitting : public BOPAlgo_Splitter
{
public:
  // The filler has to know all of these.
  Splitting(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& tools, const BOPAlgo_PaveFiller& filler);

  bool isDone() const { return !HasErrors() && !myShape.IsNull(); }

protected:
  void BuildSplitFaces(const Message_ProgressRange&) override;
};

}   // namespace kel
