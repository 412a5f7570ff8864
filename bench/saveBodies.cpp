// Time to save and restore a body, relative to the engine's own binary form for its shape. The times for the text form
// include the file.
#include "kelBase.h"
#include "kelSave.h"
#include "limits.h"
#include "timing.h"
#include "tree/topology.h"

#include "vxText.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BinTools.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

#include <cstdio>
#include <filesystem>
#include <sstream>

namespace {

constexpr int rounds = 5;

// A plate with round holes: six faces, and one for each hole.
TopoDS_Shape plate(int faces)
{
  constexpr int kRow = 40;
  const int holes = faces - 6;
  // Rounds the rows up: 100 faces need 94 holes, which take three rows on a plate of 400 x 30;
  // 1,000 faces need 994 holes in 25 rows.
  const double width = 10 * kRow, height = 10 * ((holes + kRow - 1) / kRow);
  BRepBuilderAPI_MakeFace face(gp_Pln(gp::XOY()), 0, width, 0, height);
  for (int i = 0; i < holes; ++i)
  {
    // Each hole sits in the middle of a 10 x 10 cell, so the one with i = 41 is at (15, 15), and a
    // radius of 3 leaves 4 between neighbours. The axis points down, against the normal of the
    // face, because an inner wire must run opposite to the outer one.
    const gp_Ax2 place(gp_Pnt(10 * (i % kRow) + 5, 10 * (i / kRow) + 5, 0), -gp::DZ());
    face.Add(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(place, 3))));
  }
  return BRepPrimAPI_MakePrism(face.Face(), gp_Vec(0, 0, 5)).Shape();
}

}   // namespace

int main()
{
  const std::string file = std::filesystem::temp_directory_path() / "benchSaveBodies";
  const VxString path = vxFromUtf8(file.c_str());
  for (int faces : {100, 1000})
  {
    kel::Outcome outcome;
    outcome.shape = plate(faces);
    BODY* body = nullptr;
    kel::create(body, std::move(outcome));
    ENTITY* const entities[] = {body};

    // Outlives the rounds: the last save leaves its bytes here for the restore and for the size
    // printed below.
    std::string stream;
    const double save = shortestOf(rounds, [&] {
      stream.clear();
      VxModeler::Base::saveEntities(
        entities, 1,
        [&](const void* bytes, int count) {
          stream.append(static_cast<const char*>(bytes), size_t(count));
          return Velt::Ok;
        },
        L"", 1, 0, 0);
    });
    const double restore = shortestOf(rounds, [&] {
      // Each round reads from the start again. The copy returns how many bytes it delivered, fewer
      // at the end of the stream, so the position never passes the end, where copy would throw.
      size_t at = 0;
      std::vector<ENTITY*> restored;
      int error = 0;
      VxModeler::Base::restoreEntities({[&](void* buffer, int count) {
                                          at += stream.copy(static_cast<char*>(buffer), size_t(count), at);
                                          return Velt::Ok;
                                        },
                                        {},
                                        {}},
                                       restored, nullptr, error, 0);
      // Deletion counts as part of the time, as does the end of the shape in restoreBare below.
      for (ENTITY* entity : restored)
        VxModeler::Base::deleteEntity(entity);
    });

    // Has to run before restoreText and file_size, which use the file it leaves.
    const double saveText =
      shortestOf(rounds, [&] { VxModeler::VxApp::saveEntities(entities, 1, path, L"", false, 1, 0, 0); });
    const double restoreText = shortestOf(rounds, [&] {
      VxArray<ENTITY*> restored;
      VxModeler::VxApp::restoreEntities(restored, path, true, 0, nullptr);
      for (ENTITY* entity : restored)
        VxModeler::Base::deleteEntity(entity);
    });

    std::string bare;
    const double saveBare = shortestOf(rounds, [&] {
      std::ostringstream out;
      // Writes neither triangles nor normals, so the yardstick covers the shape alone.
      BinTools::Write(kel::shapeOf(body), out, false, false, BinTools_FormatVersion_CURRENT);
      bare = out.str();
    });
    const double restoreBare = shortestOf(rounds, [&] {
      std::istringstream in(bare);
      TopoDS_Shape shape;
      BinTools::Read(shape, in);
    });

    const auto print = [&](const char* form, double saved, double restored, size_t bytes) {
      std::printf("%4d faces, %s: save %.2f ms, restore %.2f ms, %zu KB; %.2f and %.2f times the engine's own form\n",
                  faces, form, saved, restored, bytes / 1024, saved / saveBare, restored / restoreBare);
      // The first letter of the form picks the limit: 12 ms against 2 ms for the bare form is a
      // factor of 6, which passes for text but not for binary.
      const bool isText = form[0] == 't';
      expectAtMost(isText ? 8 : 5, "save", saved / saveBare);
      expectAtMost(isText ? 8 : 5, "restore", restored / restoreBare);
    };
    print("binary", save, restore, stream.size());
    print("text", saveText, restoreText, std::filesystem::file_size(file));
    VxModeler::Base::deleteEntity(body);
  }
  std::filesystem::remove(file);
  return brokenLimits;
}
