// pictureSheet.h
//
// Pictures of drawings in one image: each shows the model space of a drawing from one side, shaded by the normals of its
// surfaces, as large as its place on the sheet allows.
//
//   PictureSheet sheet(900, 600);
//   sheet.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600});
//   sheet.save("part.png");
//
// Round faces are as smooth as facetres says (VxDbDatabase::setFacetres): that of the drawing that the host works in, or
// else of the one that is shown.
//
// A sheet keeps colours alone. It never changes a drawing. Pictures of lines, with the hidden ones apart, are made by
// VxDbKel::flattenAHL (kernel/gatewayFlatten.h).
#pragma once

#include "giViewport.h"

#include <cstdint>
#include <filesystem>
#include <vector>

class VxDbDatabase;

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
  int m_width, m_height;
  std::vector<std::uint8_t> m_colors;   // red, green, blue of each pixel
};
