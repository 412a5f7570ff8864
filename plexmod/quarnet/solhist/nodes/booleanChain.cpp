#include "booleanChain.h"

#include "dbImpShBoolean.h"
#include "faceOrigins.h"
#include "kelAttribs.h"
#include "kelFaceOrder.h"
#include "kelSolid.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using OrderDependence = VxDbImpShBoolean::OrderDependence;
using VxModeler::VxApp::booleanBodies;

namespace {

constexpr double kGap = 1e-5;   // the kernel also treats bodies at this distance as separate

bool areApart(const VxDbExtents& one, const VxDbExtents& other)
{
  const VxGeVector3d above = one.minPoint() - other.maxPoint(), below = other.minPoint() - one.maxPoint();
  return std::max({above.x, above.y, above.z, below.x, below.y, below.z}) > kGap;
}

}   // namespace

void BooleanChain::add(VxDbImpShBoolean& step, ShOperand tool, bool isNew)
{
  // Faces keep the colour and material of their operand if these differ from those of the step. Tools that are still waiting belong
  // to the first operand.
  const auto giveLookToFaces = [&](BODY* body, const ShOperand& own) {
    VxDbKel::addColor(body, own.color, step.color());
    VxDbKel::addMaterial(body, own.material, step.ownMaterial());
  };
  giveLookToFaces(tool.body.get(), tool);
  if (m_made.body)
    giveLookToFaces(m_made.body.get(), m_made);
  for (const Tool& waiting : m_tools)
    giveLookToFaces(waiting.body.get(), m_made);
  m_made.color = step.color();
  m_made.material = step.material();

  Tool next{std::move(tool.body), &step, VxDbExtents(), isNew};
  constexpr double kFar = 1e20;
  if (VxDbKel::getBodyExtents(next.body.get(), next.place, false, false))
    next.place.set({-kFar, -kFar, -kFar}, {kFar, kFar, kFar});
  m_tools.push_back(std::move(next));
}

bool BooleanChain::touchesNoOther(const Tool& tool) const
{
  return std::all_of(m_tools.begin(), m_tools.end(),
                     [&](const Tool& other) { return &other == &tool || areApart(other.place, tool.place); });
}

bool BooleanChain::goesAlone(const Tool& tool) const
{
  const OrderDependence dependence = m_isOnlyShown ? OrderDependence::none : tool.step->orderDependence();
  return tool.step->operation() == VxDb::kBoolIntersect || dependence == OrderDependence::all ||
         (dependence == OrderDependence::touching && !touchesNoOther(tool));
}

// The last step is carried out alone: it changes most often, and the kernel can then reuse the result of the steps before it.
BooleanChain::Tools::iterator BooleanChain::endOfGroup(Tools::iterator first)
{
  const auto end = m_isOnlyShown || first + 1 == m_tools.end() ? m_tools.end() : m_tools.end() - 1;
  const auto firstNew = std::find_if(m_tools.begin(), end, [](const Tool& tool) { return tool.isNew; });
  return goesAlone(*first) ? first + 1
                           : std::find_if(first + 1, first < firstNew ? firstNew : end,
                                          [this](const Tool& tool) { return goesAlone(tool); });
}

void BooleanChain::workAlone(Tool& tool)
{
  if (!m_made.body)
  {
    m_status = Velt::NoFinalBody;
    return;
  }
  std::optional<FaceOrigins> origins;
  if (!m_isOnlyShown)
    origins.emplace(m_made.body.get(), m_made.body.get(), std::vector<const BODY*>{tool.body.get()});
  if (const Velt::ErrorStatus status = booleanBodies(tool.step->operation(), inOut(tool.body), inOut(m_made.body)))
    m_status = status;
  if (!origins)
    return;
  const std::optional<FaceOrigins::Faces> faces = origins->follow(m_made.body.get());
  tool.step->setOrderDependence(!faces                              ? OrderDependence::all
                                : origins->isToolDivided(*faces, 0) ? OrderDependence::touching
                                                                    : OrderDependence::none);
}

// Carries out several steps together. False, with nothing changed, if that fails, saves too little, or might differ from one step
// after the other.
bool BooleanChain::workTogether(Tools::iterator first, Tools::iterator last)
{
  const std::vector<Row> rows = rowsOf(first, last);
  size_t operations = rows.size();
  for (const Row& row : rows)
    operations += std::any_of(row.begin(), row.end(), [&](const Tool* tool) {
      return tool->step->operation() != row.front()->step->operation();
    });
  if (!m_made.body || 4 * operations > 3 * static_cast<size_t>(last - first))   // too few operations would be saved
    return false;
  KelOwner<BODY> made = copyOf(m_made.body.get());
  std::vector<const BODY*> tools;
  std::transform(first, last, std::back_inserter(tools), [](const Tool& tool) { return tool.body.get(); });
  std::optional<FaceOrigins> origins;
  if (!m_isOnlyShown)
    origins.emplace(m_made.body.get(), made.get(), tools);
  if (!std::all_of(rows.begin(), rows.end(), [&](const Row& row) { return work(row, made); }))
    return false;
  if (origins)
  {
    const std::optional<FaceOrigins::Faces> faces = origins->follow(made.get());
    if (!faces || origins->mayHideSteps(*faces))
      return false;
    for (auto tool = first; tool != last; ++tool)
      if (origins->isToolDivided(*faces, tool - first) && !touchesNoOther(*tool))
        return false;
    std::vector<FACE*> order;
    for (const auto& [place, face] : *faces)
      order.push_back(face);
    if (VxModeler::VxApp::arrangeFaces(made.get(), order))
      return false;
  }
  m_made.body = std::move(made);
  return true;
}

// Subtractions can be carried out in any order, and so can unions; a subtraction and a union only if their tools do not touch. The
// tools in a row do not touch either, because such tools are united at once. This is not required for a body that is only shown:
// tools that do not change were united for the previous sample of the drag.
std::vector<BooleanChain::Row> BooleanChain::rowsOf(Tools::iterator first, Tools::iterator last) const
{
  std::vector<Row> rows;
  for (auto tool = first; tool != last; ++tool)
  {
    const auto isNear = [&](const Tool* other) { return !areApart(other->place, tool->place); };
    const auto isNeeded = [&](const Tool* other) {
      return other->step->operation() != tool->step->operation() && isNear(other);
    };
    size_t row = rows.size();
    while (row > 0 && std::none_of(rows[row - 1].begin(), rows[row - 1].end(), isNeeded))
      --row;
    while (!m_isOnlyShown && row < rows.size() && std::any_of(rows[row].begin(), rows[row].end(), isNear))
      ++row;
    rows.resize(std::max(rows.size(), row + 1));
    rows[row].push_back(&*tool);
  }
  return rows;
}

bool BooleanChain::work(const Row& row, KelOwner<BODY>& made)
{
  for (const VxDb::BoolOperType operation : {VxDb::kBoolUnite, VxDb::kBoolSubtract})
  {
    std::vector<KelOwner<BODY>> tools;
    for (const Tool* const tool : row)
      if (tool->step->operation() == operation)
        tools.push_back(copyOf(tool->body.get()));
    if (tools.empty())
      continue;
    KelOwner<BODY> all = united(std::move(tools));
    if (!all || booleanBodies(operation, inOut(all), inOut(made)))
      return false;
    if (!made)   // nothing is left: inOut sets `made` only after the condition above
      return false;
  }
  return true;
}

// Unites pairs, then pairs of pairs, and so on. The kernel reuses earlier unions, so after the change of one tool it repeats only
// those that contain this tool. Bodies that do not touch are simply put side by side.
KelOwner<BODY> BooleanChain::united(std::vector<KelOwner<BODY>> all)
{
  while (all.size() > 1)
  {
    for (size_t i = 0; i + 1 < all.size(); i += 2)
      if (booleanBodies(VxDb::kBoolUnite, inOut(all[i + 1]), inOut(all[i])))
        return nullptr;
    all.erase(std::remove(all.begin(), all.end(), nullptr), all.end());
  }
  return std::move(all.front());
}

Velt::ErrorStatus BooleanChain::finish(KelOwner<BODY>& result)
{
  for (auto first = m_tools.begin(), last = first; first != m_tools.end(); first = last)
  {
    last = endOfGroup(first);
    if (last - first < 2 || !workTogether(first, last))
      std::for_each(first, last, [this](Tool& tool) { workAlone(tool); });
  }
  result = std::move(m_made.body);
  return m_status;
}
