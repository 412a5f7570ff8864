/*
 * Blends the sections of each side along the path, sets the blend at each station by that
 * station's motion, and skins each strip into one surface.
 */
#include "carried.h"

namespace kel {

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion)
{
  std::vector<Pole> result = row;
  // Poles are held multiplied by their weight, so the shift has to be as well: 3 with weight 2 is
  // held as 6, and shifted by 1 it becomes 8, which is 4 times 2.
  for (Pole& pole : result)
    pole.weighted = motion.VectorialPart() * pole.weighted + motion.TranslationPart() * pole.weight;
  return result;
}

SurfaceGrid carriedAlong(const std::vector<Ribbon>& sections, const std::vector<double>& lengths,
                         const std::vector<std::vector<PathStation>>& strips)
{
  SurfaceGrid surfaces;
  for (const Ribbon& side : sections)
  {
    const PoleCurves change = curvesThrough(side, lengths);
    std::vector<Handle(Geom_BSplineSurface)>& column = surfaces.emplace_back();
    for (const std::vector<PathStation>& strip : strips)
    {
      Ribbon ribbon = side;
      ribbon.rows.clear();
      std::vector<double> params;
      for (const PathStation& station : strip)
      {
        ribbon.rows.push_back(moved(change.at(station.length), station.motion));
        params.push_back(station.length);
      }
      column.push_back(surfaceThrough(ribbon, params, {}, false, kMotionDegree));
    }
  }
  return surfaces;
}

}   // namespace kel
