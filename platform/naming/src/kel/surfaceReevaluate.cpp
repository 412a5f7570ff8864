#include "edgePositions.h"
#include "entityNames.h"

#include <algorithm>
#include <map>

using namespace VxModeler::Topo;
using VxModeler::Role;

namespace PersSubentNaming {

// Empty, because the kernel keeps the sources of an offset on its faces.
struct AnnotationData
{};

void deleteAnnotationData(AnnotationData*& data)
{
  delete data;
  data = nullptr;
}

OffsetAnnoCallback::OffsetAnnoCallback(int) : m_data(new AnnotationData)
{}

OffsetAnnoCallback::~OffsetAnnoCallback()
{
  deleteAnnotationData(m_data);
}

AnnotationData* OffsetAnnoCallback::releaseAnnotationData()
{
  return std::exchange(m_data, nullptr);
}

namespace SurfaceReevaluate {
namespace {

std::vector<EDGE*> bordersOf(const BODY* body)
{
  std::vector<EDGE*> borders;
  KELInterface::getAllBodyFacesEdgesVertices(body, nullptr, &borders, nullptr);
  borders.erase(std::remove_if(borders.begin(), borders.end(), [](const EDGE* edge) { return !isFree(edge); }),
                borders.end());
  return borders;
}

// False if the point is certainly not on the edge, because it is farther away than 10 times the edge's length. This saves most of
// the exact searches on a curve with many edges.
bool isInReach(const EDGE* edge, const double (&point)[3])
{
  constexpr double kReach = 10;
  const EdgeStartMidEndPublic one = positionOf(edge);
  return distance(one.mid, point) <= kReach * (distance(one.start, one.mid) + distance(one.mid, one.end));
}

bool liesOn(const EdgeStartMidEndPublic& place, const std::vector<EDGE*>& edges)
{
  const auto isNear = [&edges](const double(&p)[3]) {
    return std::any_of(edges.begin(), edges.end(), [&](const EDGE* edge) {
      double distance;
      VxGePoint3d closest;
      return (edges.size() == 1 || isInReach(edge, p)) &&
             VxKelEdge(edge).distance(VxGePoint3d(p[0], p[1], p[2]), distance, closest) && distance < kSamePosition;
    });
  };
  return isNear(place.start) && isNear(place.mid) && isNear(place.end);
}

// Numbers the borders of a fillet: 0 and 1 lie on the inputs, 2 and 3 are the ends. Around the face, end 2 follows border 0.
void numberFilletBorders(const BODY* fillet, const std::vector<BODY*>& inputs)
{
  const auto inputAt = [&inputs](const EDGE* border) {
    const VxGePoint3d middle = VxKelEdge(border).getMidPoint();
    const auto touches = [&middle](const BODY* input) {
      const std::vector<VxKelFace> faces = VxKelBody(input).getFaces();
      return std::any_of(faces.begin(), faces.end(), [&](const VxKelFace& face) { return face.contains(middle); });
    };
    return static_cast<uint32_t>(std::find_if(inputs.begin(), inputs.end(), touches) - inputs.begin());
  };

  std::vector<EDGE*> ends;
  std::set<const VERTEX*> besideFirst;
  for (EDGE* border : bordersOf(fillet))
  {
    const uint32_t input = inputAt(border);
    if (input == inputs.size())
    {
      ends.push_back(border);
      continue;
    }
    setOrigin(border, Role::border, input);
    if (input == 0)
    {
      std::pair<VERTEX*, VERTEX*> vertices;
      KELInterface::getEdgeVertices(border, nullptr, vertices);
      besideFirst.insert({vertices.first, vertices.second});
    }
  }
  for (EDGE* end : ends)
  {
    std::pair<VERTEX*, VERTEX*> vertices;
    KELInterface::getEdgeVertices(end, KELInterface::getBoundaryEdgeFace(end), vertices);
    setOrigin(end, Role::border, besideFirst.count(vertices.first) ? 2 : 3);
  }
}

// Return what identifies the cutter of a border: numbers for the names of a cutting face, or the profile edge numbers of a cutting
// curve.
std::vector<uint32_t> sourceNumbersOf(const FACE* cutter, PersSubentManager* manager, uint32_t step)
{
  std::vector<uint32_t> numbers;
  for (const ExplicitId& name : namesOf(cutter))
    if (!isOfCorner(name))
      numbers.push_back(manager->sourceNumber(step, {name}));
  return numbers;
}

std::vector<uint32_t> profileNumbersOf(const EDGE* cut)
{
  VxArray<Int64> numbers;
  VxModeler::VxApp::getIntAttribsFromEntity(cut, KELInterface::getProfileEdgeIndexAttribName(), numbers);
  return {numbers.begin(), numbers.end()};
}

// Returns further names for a border that lies on one of several edges: one for each profile edge number of that edge.
ExplicitIds sidesOf(const std::vector<EDGE*>& edges, const EdgeStartMidEndPublic& border)
{
  ExplicitIds sides;
  for (EDGE* edge : edges)
    if (const std::vector<uint32_t> numbers = profileNumbersOf(edge);
        !numbers.empty() && isInReach(edge, border.mid) && liesOn(border, {edge}))
      for (const uint32_t number : numbers)
        sides.push_back(asFurtherName({0, 0, number + 1}));
  return sides;
}

}   // namespace

void reevaluateNetwork(PersSubentManager*, uint32_t step, BODY* body, COEDGE* first)
{
  uint32_t border = 0;
  COEDGE* coedge = first;
  while (coedge)
  {
    setOrigin(KELInterface::getCoedgeEdge(coedge), Role::border, border++);
    coedge = KELInterface::getNextCoedge(coedge);
    if (coedge == first)
      break;
  }
  nameNewEntities(body, step, ownNumbers);
}

void reevaluateTrim(PersSubentManager* manager, uint32_t step, BODY* body, const std::vector<EDGE*>& cutEdges,
                    const std::vector<std::vector<FACE*>>& faces)
{
  std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>> numbers;   // by tool and part of the tool
  VxModeler::Origin origin;
  for (size_t i = 0; i < cutEdges.size(); ++i)
    if (VxModeler::getOrigin(cutEdges[i], origin))
    {
      // A cut has taken over the name of the nearest border that is gone. Drop this name, because another border may be the nearest
      // at the next rebuild. A cut that runs along a border keeps the name.
      if (const ExplicitIds names = namesOf(cutEdges[i]);
          origin.from.empty() && std::any_of(names.begin(), names.end(), isOfInputEdge))
        setNames(cutEdges[i], {});
      if (std::vector<uint32_t>& known = numbers[{origin.index, origin.part}]; known.empty())
        known = i < faces.size() && !faces[i].empty() ? sourceNumbersOf(faces[i][0], manager, step)
                                                      : profileNumbersOf(cutEdges[i]);
    }
  nameNewEntities(body, step, [&](const VxModeler::Origin& cut) {
    const auto known = numbers.find({cut.index, cut.part});
    if (known == numbers.end() || known->second.empty())
      return ownNumbers(cut);
    std::vector<NameNumbers> all;
    for (const uint32_t number : known->second)
      all.push_back({cut.index, number});
    return all;
  });
  VxModeler::VxApp::removeIntAttribsFromBody(body, KELInterface::getProfileEdgeIndexAttribName());
}

void reevaluateFilletChamfer(PersSubentManager*, uint32_t step, BODY* body, const std::vector<BODY*>& inputs,
                             const std::vector<bool>& trimmed)
{
  numberFilletBorders(body, inputs);
  nameNewEntities(body, step, ownNumbers);
  for (size_t i = 0; i < std::min(inputs.size(), trimmed.size()); ++i)
    if (inputs[i] && trimmed[i])
      nameNewEntities(inputs[i], step, ownNumbers);
}

void reevaluateExtend(PersSubentManager*, uint32_t step, BODY* body, const std::vector<EdgeStartMidEndPublic>& before)
{
  std::vector<EDGE*> edges;
  KELInterface::getAllBodyFacesEdgesVertices(body, nullptr, &edges, nullptr);
  std::vector<size_t> gone;
  for (size_t i = 0; i < before.size(); ++i)
    if (std::none_of(edges.begin(), edges.end(),
                     [&](const EDGE* edge) { return areSame(positionOf(edge), before[i]); }))
      gone.push_back(i);

  for (EDGE* border : bordersOf(body))
  {
    if (gone.empty() || !namesOf(border).empty())
      continue;
    const EdgeStartMidEndPublic place = positionOf(border);
    const auto nearest = std::min_element(gone.begin(), gone.end(), [&](size_t a, size_t b) {
      return distance(before[a].mid, place.mid) < distance(before[b].mid, place.mid);
    });
    setOrigin(border, Role::border, static_cast<uint32_t>(*nearest));
    gone.erase(nearest);
  }
  nameNewEntities(body, step, ownNumbers);
}

void reevaluateOffset(PersSubentManager* manager, uint32_t step, const std::vector<BODY*>& bodies, AnnotationData*)
{
  for (BODY* body : bodies)
    nameNewEntities(body, step, numberByParents(manager, step));
}

void reevaluateFromEdges(PersSubentManager*, uint32_t step, BODY* body, const std::vector<ENTITY*>& inputs)
{
  std::vector<std::vector<EDGE*>> edges(inputs.size());
  for (size_t i = 0; i < inputs.size(); ++i)
    if (EDGE* edge = KELInterface::castToEdge(inputs[i]))
      edges[i] = {edge};
    else if (VxModeler::Query::isEntityBody(inputs[i]))
      KELInterface::getAllBodyFacesEdgesVertices(static_cast<BODY*>(inputs[i]), nullptr, &edges[i], nullptr);

  // Borders on none of the inputs get numbers after those of the inputs.
  uint32_t other = static_cast<uint32_t>(inputs.size());
  for (EDGE* border : bordersOf(body))
  {
    const EdgeStartMidEndPublic place = positionOf(border);
    const auto input =
      std::find_if(edges.begin(), edges.end(), [&place](const std::vector<EDGE*>& one) { return liesOn(place, one); });
    if (input == edges.end())
      setOrigin(border, Role::border, other++);
    else
      setOrigin(border, Role::border, static_cast<uint32_t>(input - edges.begin()), sidesOf(*input, place));
  }
  nameNewEntities(body, step, [](const VxModeler::Origin& origin) {
    std::vector<NameNumbers> numbers = ownNumbers(origin);
    if (static_cast<Role>(origin.role) == Role::border)
      for (const VxModeler::NamingId& side : origin.from)
        numbers.push_back({origin.index, side.b});
    return numbers;
  });
}

}   // namespace SurfaceReevaluate
}   // namespace PersSubentNaming
