// Divides a face along lines that touch each other in their ends.
//
// To go from one line to the next around a piece, the engine asks which way they leave their corner. Where several leave it
// the same way, as where a cylinder runs out into a flat face, that decides nothing. Farther out it shows which one lies
// beside which. And where a round face is as narrow as a corner, that is one place to the engine and two on the surface.
#pragma once

#include <BOPAlgo_BuilderFace.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Context.hxx>
#include <TopTools_DataMapOfShapeListOfShape.hxx>

#include <functional>
#include <vector>

class BOPDS_DS;

namespace kel {

class FaceDivider : public BOPAlgo_BuilderFace
{
public:
  // The lines with their directions: borders of the face once, all others in both.
  FaceDivider(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& lines);
  ~FaceDivider() override;

  // Whether some leave a corner the same way.
  bool hasTouches() const;

  // Whether a corner has two places though no seam ends there.
  bool isPinched() const;

  // Widens corners in which lines would count as apart. On some surfaces the engine takes a hundredth of a length for a
  // parameter. False when there was nothing to do.
  bool holdTogether(const std::function<bool(const TopoDS_Vertex&)>& mayChange);

  // The pieces; none when the lines enclose something else than the face.
  std::vector<TopoDS_Shape> pieces();

protected:
  void PerformLoops(const Message_ProgressRange&) override;

private:
  struct Line;
  struct End;
  struct Corner;
  std::vector<Corner> corners() const;
  void addLoop(const std::vector<size_t>& lines);
  bool areTwins(const End& one, const End& other) const;   // of one line that runs both ways

  BRepAdaptor_Surface m_ground;
  std::vector<Line> m_lines;
};

// Divides the faces anew on which lines touch. `images` lists the pieces that the engine has made of each. With `mayWiden` also
// those whose lines are apart in a corner: for work that cannot be tried another way, since wide corners may be a flaw later.
void divideTouchedFaces(BOPDS_DS& meetings, const Handle(IntTools_Context) & context,
                        TopTools_DataMapOfShapeListOfShape& images, bool mayWiden);

}   // namespace kel
