// dbImpShHistory.h
//
// The implementation class of a history. It owns the graph of steps in the same way as the solid owns the history: by pointer
// outside a database, otherwise by id.
//
// After an evaluation every primitive keeps its body. Steps that work on other steps have none, and the body of the last step
// belongs to the solid. So a new last step can be tried on copies before the history changes.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbShHistory.h"
#include "grips/solidGripData.h"
#include "historyGraph.h"
#include "kernel/kelOwner.h"
#include "stepChanges.h"

class VxDbImpShSubentDisplay;
struct PartMove;

class VxDbImpShHistory : public VxDbImpFieldsObject
{
  struct Graph : OpenedPart<VxDbEvalGraph>
  {
    Graph(const VxDbImpShHistory& history, VxDb::OpenMode mode)
      : OpenedPart([&](VxDbEvalGraph*& graph) { return history.openGraph(mode, graph, false); })
    {}
  };

public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  bool recordHistory() const { return m_records; }
  Velt::ErrorStatus setRecordHistory(bool record);
  bool showHistory() const { return m_shows; }
  Velt::ErrorStatus setShowHistory(bool show);
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

  // --- the graph (dbImpShHistory.cpp)

  bool hasGraph() const { return !m_graph.isNull(); }
  const VxDbObjectId& graphId() const { return m_graph.id(); }
  Velt::ErrorStatus openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased) const;
  VxDbEvalNodeId sinkId() const { return m_sink; }
  // Opens a step until the returned object is destroyed. Empty, with the reason as its status, if there is no such step or no
  // graph.
  template<class Step = VxDbShHistoryNode>
  OpenedPart<Step> openNode(VxDbEvalNodeId id, VxDb::OpenMode mode) const
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return OpenedPart<Step>([&](Step*&) { return graph.status(); });
    return OpenedPart<Step>(*graph, id, mode);
  }
  // Both list steps in the order of the graph. Empty if there is none.
  NodeIds nodeIds() const;
  NodeIds sourceIds() const;
  bool isEvaluable() const;
  Velt::ErrorStatus purgeGraph();

  // --- evaluation (dbImpShHistoryEvaluation.cpp)

  Velt::ErrorStatus reevaluate(KelOwner<BODY>& body, bool checkEvaluable, VxDbShEvaluateCallback* callback);
  // Evaluates only the steps that work on others; primitives keep their bodies. isOnlyShown: the body is only shown, as during a
  // drag, so that names and the order of its faces do not matter.
  Velt::ErrorStatus reevaluateUsers(KelOwner<BODY>& body, bool isOnlyShown = false) const;
  Velt::ErrorStatus reevaluateAllPrimitiveNodes(bool onlyWithoutBody) const;
  // Builds the bodies of primitives that have none. Files hold only the sizes of primitives, so their bodies are built on first
  // use.
  Velt::ErrorStatus buildMissingBodies() const { return reevaluateAllPrimitiveNodes(true); }

  // --- making (dbImpShHistoryMaking.cpp)

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  // Replaces all steps by this new one, and returns a copy of its body. Deletes the node on failure.
  Velt::ErrorStatus addPrimitiveNode(std::unique_ptr<VxDbShHistoryNode> node, KelOwner<BODY>& body);
  Velt::ErrorStatus createBrep(const VxCmColor& color, const VxDbObjectId& material, const BODY* body);
  Velt::ErrorStatus booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation,
                                VxDbImpShHistory& other, KelOwner<BODY>& body);
  // Both add a step that blends edges of `holder`, which is the solid's own body or that of a step. Fillets have one radius and two
  // setbacks for each edge. NoBlend if the kernel cannot make the blend.
  Velt::ErrorStatus filletEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges,
                                const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                                const VxArray<double>& endSetbacks, KelOwner<BODY>& body, VxDbObjectId& id);
  Velt::ErrorStatus chamferEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges, FACE* baseFace,
                                 double baseDistance, double otherDistance, KelOwner<BODY>& body, VxDbObjectId& id);
  // Gives a part of the solid's own body the colour or material of `node`. If a step did this for the part before, it is changed,
  // replaced, or removed when it has no effect any more.
  Velt::ErrorStatus setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, BODY* own, ENTITY* part,
                                     KelOwner<BODY>& body);
  // Gives a part of one step the colour or material of `node`, which is inserted right after that step. Later steps that did the
  // same for this part are removed. Explicit bodies hold colours and materials themselves, so they need no further step.
  // KernelFailure if the step is not a primitive.
  Velt::ErrorStatus setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, const VxDbSubentId& id,
                                     KelOwner<BODY>& body);
  bool hasMaterialMapper() const;
  Velt::ErrorStatus removeHiddenDisplayNodes(const BODY* own);   // removes steps whose effect later steps hide
  // Moves colours and materials from the steps right after an explicit body into that body.
  Velt::ErrorStatus moveDisplayNodesIntoBreps();
  Velt::ErrorStatus addStepsForMappers(BODY* own);   // adds a step for each material mapper on a face
  Velt::ErrorStatus setColor(const VxCmColor& color, const VxCmColor* former);
  Velt::ErrorStatus setMaterial(const VxDbObjectId& material, const VxDbObjectId* former);
  // Gives the steps the solid's colour and material, if the solid did not get these through its history.
  void adoptColorAndMaterial(const VxCmColor& color, const VxDbObjectId& material);

  // --- steps by their index in the graph, from 1 (dbImpShHistorySteps.cpp)

  VxDbEvalNodeId nodeIdFromPrimitiveIndex(Int64 primitiveIndex) const;   // 0 if there is no such step
  Velt::ErrorStatus convertToBrep(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body);
  Velt::ErrorStatus getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node) const;
  ENTITY* internalSubentPtr(const VxDbSubentId& id) const;
  VxDbEntity* subentPtr(const VxDbSubentId& id) const;
  VxDbSubentId subentIdOfEntity(const ENTITY* part) const;
  // Gives the only step an id, by which the names of its faces are known, and builds its body if needed. False unless the history
  // is a single primitive. `joining`: the drawing that a history in memory is about to join.
  bool insureSinglePrimitiveIsNamed(VxDbDatabase* joining = nullptr);
  // Gives step ids to primitives that were made while names were off. True if any got one: its body must be built anew to have
  // names.
  bool ensureStepIds();
  // Calls `visit` with each step and its index until it returns true. Skips steps that cannot be opened.
  using Visit = std::function<bool(VxDbShHistoryNode& node, int primitiveIndex)>;
  void visitNodes(VxDb::OpenMode mode, const Visit& visit) const;

  // --- changes of single steps (dbImpShHistoryParts.cpp). Steps stay as they are if the input is refused.

  // Also removes steps that are left without an operand, and booleans that are left with one. CannotUnerase if no source would be
  // left.
  Velt::ErrorStatus deleteSteps(const VxArray<Int64>& indices, KelOwner<BODY>& body);
  Velt::ErrorStatus moveSteps(const VxArray<Int64>& indices, const VxGeMatrix3d& matrix, KelOwner<BODY>& body);
  // Moves faces, edges or vertices of primitives, which become explicit bodies.
  Velt::ErrorStatus moveParts(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, KelOwner<BODY>& body);
  // Removes parts of one explicit body. Other steps keep their parts, and no body is returned.
  Velt::ErrorStatus removeParts(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body);
  bool isSingleBrepWithDisplayNodes() const;   // one explicit body, and steps that only set its colours and materials

  // --- picking (dbImpShHistoryPicking.cpp). Markers are appended.

  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, int& count, VxDbFullSubentPath*& paths) const;
  // Lists the markers of a step or of a part of it. Steps other than primitives are not drawn themselves: theirs are the markers of
  // the parts that they made on the solid's body.
  Velt::ErrorStatus getGsMarkers(const VxDbFullSubentPath& path, const BODY* ofSolid, VxArray<Int64>& markers) const;
  Velt::ErrorStatus getGsMarkersOnSolid(Int64 index, const BODY* ofSolid, VxArray<Int64>& markers) const;

  // --- grips (dbImpShHistoryGrips.cpp), by the index of their step. The history keeps their data until gripStatus says that the
  // grips are gone.

  Velt::ErrorStatus offerGrips(Int64 index, VxArray<VxDbGripData*>& grips, double gripLength,
                               const VxGeVector3d& viewDir, bool withDimensions);
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                   KelOwner<BODY>& body);
  Velt::ErrorStatus reshape(const StepChanges& changes, KelOwner<BODY>& body);
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) const;
  void gripStatus(VxDb::GripStat status, Int64 index);

  VxDbEvalNodeId replacedNode() const { return m_replaced; }
  VxDbEvalNodeId replacingNode() const { return m_replacing; }

  // --- what the database calls

  VxDbObject* clone() override;
  Velt::ErrorStatus subErase(bool erasing) override;
  void viewportDraw(VxGiViewportDraw* draw) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus ensureGraph();
  Velt::ErrorStatus evaluate(const NodeIds& ids, bool checkEvaluable, VxDbShEvaluateCallback* callback,
                             bool isOnlyShown = false) const;
  Velt::ErrorStatus takeResult(KelOwner<BODY>& body) const;
  KelOwner<BODY> recoveryBody() const;
  void takeCurrentColorAndMaterial(VxDbShHistoryNode& node) const;
  // Adds a node to the graph, which then owns it, and keeps it open until the returned object is destroyed. On failure the node
  // still belongs to the caller. The graph itself is closed on return, since a node opens it to connect its operands.
  template<class Step>
  OpenedPart<Step> addNode(std::unique_ptr<Step>& node, VxDbEvalNodeId& id)
  {
    return OpenedPart<Step>([&](Step*& added) {
      const Graph graph(*this, VxDb::kForWrite);
      const Velt::ErrorStatus status = graph ? graph->addNode(node.get(), id) : graph.status();
      if (!status)
        added = node.release();
      return status;
    });
  }
  Velt::ErrorStatus removeSteps(const NodeIds& ids);
  Velt::ErrorStatus setOnlyNode(std::unique_ptr<VxDbShHistoryNode> node);
  NodeIds stepsMatchingSolid(const std::function<bool(const VxDbShHistoryNode&)>& matchesSolid) const;
  // Inserts the node between the decorated step and the steps that work on it.
  Velt::ErrorStatus insertDisplay(std::unique_ptr<VxDbShHistoryNode> node, VxDbEvalNodeId decorated);
  // Lists the steps that set the same property as the other, colour, material or mapper, for this part alone.
  NodeIds displayNodesOf(const BODY* own, const ENTITY* part, const VxDbImpShSubentDisplay& other) const;
  ShOperand lastStep(const BODY* ofSolid);
  // The new node becomes the last step. If that fails, the node and its names are deleted, and the history does not change.
  Velt::ErrorStatus addOperation(std::unique_ptr<VxDbShHistoryNode> node, const BODY* own, KelOwner<BODY>& body,
                                 VxDbObjectId& id);
  // Lists each step once, and skips indices without a step.
  NodeIds nodeIdsFromPrimitiveIndices(const VxArray<Int64>& indices) const;
  // Replaces a primitive by an explicit body with the same colour, material and step id. Fails for a step that several others work
  // on.
  Velt::ErrorStatus convertNodeToBrep(VxDbEvalNodeId id, KelOwner<BODY> body);
  using PartsChange = std::function<Velt::ErrorStatus(const VxArray<ENTITY*>& parts)>;
  Velt::ErrorStatus changeParts(const VxArray<VxDbFullSubentPath>& paths, const PartsChange& change,
                                KelOwner<BODY>& body);

  VxDbOwnedObjectHolder m_graph;
  VxDbEvalNodeId m_sink = 0;
  bool m_shows = false;
  bool m_records = false;
  VxDbEvalNodeId m_replaced = ~0u;
  VxDbEvalNodeId m_replacing = ~0u;
  GripRecords m_grips;
};
