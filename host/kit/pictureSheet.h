// pictureSheet.h
//
// Several pictures of drawings in one image. Each shows the model space of a drawing from one direction, shaded, and scaled to fit
// its place on the sheet.
//
//   PictureSheet sheet(900, 600);
//   sheet.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600});
//   sheet.save("part.png");
//
// How finely round faces are shown depends on facetres (VxDbDatabase::setFacetres) of the host's working drawing, or of the shown
// drawing if there is none.
//
// Edges of solids and surfaces are black, lines have their own colour. For line drawings with hidden lines, see lineDrawing.h.
#pragma once

#include "giViewport.h"

#include <cstdint>
#include <filesystem>
#include <vector>

class VxDbDatabase;
struct Scene;

class PictureSheet
{
public:
  struct Place
  {
    int left, top, width, height;   // in pixels
  };

  PictureSheet(int width, int height);

  Velt::ErrorStatus add(VxDbDatabase& drawing, const VxGiViewport& view, const Place& place);
  bool save(const std::filesystem::path& file) const;   // as PNG

private:
  void drawRows(const Scene& scene, const Place& place, int top, int bottom);

  int m_width, m_height;
  std::vector<std::uint8_t> m_colors;   // red, green, blue of each pixel
};
