// Divides a face along lines that touch each other in their ends.
//
// To go from one line to the next around a piece, the engine asks which way they leave their corner. Where several leave it
// the same way, as where a cylinder runs out into a flat face, that decides nothing. Farther out it shows which one lies
// beside which.
#pragma once

#include <BOPAlgo_BuilderFace.hxx>
#include <BRepAdaptor_Surface.hxx>

#include <vector>

namespace kel {

class FaceDivider : public BOPAlgo_BuilderFace
{
public:
  // The lines with their directions: borders of the face once, all others in both.
  FaceDivider(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& lines);
  ~FaceDivider() override;

  // Whether some leave a corner the same way.
  bool hasTouches() const;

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

}   // namespace kel
