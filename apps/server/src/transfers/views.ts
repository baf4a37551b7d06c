/** An agent's transfers: one, a page of them, and how many wait for an answer. */
import { TODO_KEYS, type TodoKey, type TransferRole } from "@quorvex/contracts/companyTransfer";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { maskPayeRef } from "@quorvex/rules/transfers/references";
import { hasToAnswer, toSeesCompany } from "@quorvex/rules/transfers/transferRules";
import { type ViewDetails, viewFor } from "@quorvex/rules/transfers/viewFor";
import type { Types } from "mongoose";
import { knownNames } from "../core/transferLock/knownNames.ts";
import { officeName } from "../core/transferLock/officeName.ts";
import { pick } from "../platform/database/pick.ts";
import { isSameId } from "../platform/database/recordId.ts";
import { readPaging } from "../platform/requests/paging.ts";
import { Logs } from "../records/core/logs.ts";
import { type CompanyTransfer, CompanyTransfers } from "../records/transfers/companyTransfers.ts";
import { Employees } from "../records/workforce/employees.ts";
import { revertObstacle } from "./completion/revertRules.ts";
import { type Actor, assertAgentSide, isOwner, loadFor, roleIn } from "./shared/actors.ts";
import { readCompany } from "./shared/companies.ts";
import { SENT, type TransferFilter } from "./shared/state.ts";

/**
 * Builds what one side may see of a transfer and finds the transfers that belong in each of an
 * agent's boxes. get and list both end in viewOf, which collects the company card and the
 * counterpart's office, hands them to viewFor and adds the to-do and reversal fields. The role,
 * from or to, decides nearly everything, so it has to be worked out from the actor before a view
 * is built. summary stays apart and counts without building views.
 */
export type View = TransferView<Date>;

const PAGE_SIZE = 20;
const MAX_PAGE_SIZE = 50;

/** The company's name when the agent last heard of the transfer. */
async function nameInLog({ _id, ref }: CompanyTransfer, agentId: Types.ObjectId) {
  // The newest row wins, so a company renamed later keeps the name that this agent was last told.
  const row = await pick(Logs, ["entity"])
    .findOne({ "entity.id": _id, agentId })
    .sort({ createdAt: -1 });
  const name = row?.entity?.name;
  // A row whose name is just the transfer's reference holds no company name, so it counts as none.
  return name === ref ? undefined : name;
}

async function companyCard(
  t: CompanyTransfer,
  role: TransferRole,
): Promise<ViewDetails["company"]> {
  const { companyId, fromAgentId, toAgentId, open } = t;
  const company = await readCompany(companyId);
  if (!company) return null;
  const { officeNo, payeRef } = normalizeRefs(company);
  const references = {
    id: company._id.toHexString(),
    payeRefMasked: maskPayeRef(officeNo, payeRef),
  };
  const agentId = role === "from" ? fromAgentId : toAgentId;
  // A closed transfer shows live data only to the side that has the company now. After a completed
  // move from A to B, A gets the masked reference and a name it already knew, but neither the
  // current name nor the employee count; after a rejected one, B is the side that is limited.
  if (!open && agentId && !isSameId(company.agentId, agentId)) {
    // An agent that never had the company has no names of it but those in the log.
    const subject = { agentId, company: company._id, companyName: await nameInLog(t, agentId) };
    const name = (await knownNames([subject])).companyOf(subject)?.companyName;
    return { ...references, name };
  }
  return {
    ...references,
    name: company.companyName ?? "",
    employeeCount: await Employees.countDocuments({ companyId: company._id, deletedAt: null }),
  };
}

async function detailsFor(t: CompanyTransfer, role: TransferRole): Promise<ViewDetails> {
  // Not even read for a waiting claimant: the response time would show that there is a company.
  if (role === "to" && !toSeesCompany(t)) return {};
  const [company, counterpartOffice] = await Promise.all([
    companyCard(t, role),
    officeName(role === "from" ? t.toAgentId : t.fromAgentId),
  ]);
  return { company, counterpartOffice };
}

export function isTodoOf(role: TransferRole, key: unknown): key is TodoKey {
  return TODO_KEYS[role].some((own) => own === key);
}

export async function viewOf(t: CompanyTransfer, role: TransferRole): Promise<View> {
  const isCompleted = t.status === "completed";
  // The obstacle is looked up for completed transfers only; for the others it is null, which
  // doesn't mean that a reversal is possible. That is why canRevert tests isCompleted as well.
  const [details, obstacle] = await Promise.all([
    detailsFor(t, role),
    isCompleted ? revertObstacle(t) : null,
  ]);
  // byType is the role that asked for the reversal, so a request by "from" gives byMe true in the
  // view of "from" and false in that of "to". The obstacle is shown only once somebody has asked,
  // and not while a reversal is being applied.
  const { byType, at } = t.revertRequest;
  return {
    ...viewFor(t, role, details),
    todoDone: isCompleted ? t.todoDone.filter((key) => isTodoOf(role, key)) : [],
    revertRequest: isCompleted && byType ? { byMe: byType === role, at } : null,
    canRevert: isCompleted && !t.revertApplyingAt && !obstacle,
    revertObstacle: byType && !t.revertApplyingAt ? obstacle : null,
  };
}

export async function get(actor: Actor, id: unknown): Promise<View> {
  const { t, role } = await loadFor(actor, id, { teamDraftOk: true });
  return viewOf(t, role);
}

/**
 * A team member gets the drafts they started, whatever box they ask for. An unknown or absent box
 * falls through to the incoming one at the end.
 */
function boxFilter({ id, type }: Actor, box: unknown): TransferFilter {
  if (type === "team") return { "initiatedBy.id": id, status: "draft" };
  if (box === "history") {
    // The receiving side doesn't see drafts that were closed before they were sent; the side that
    // wrote them does.
    const sides = [{ fromAgentId: id }, { toAgentId: id, ...SENT }];
    return { open: false, status: { $ne: "unmatched" }, $or: sides };
  }
  if (box === "outgoing") {
    // Holds what the agent started itself. Unmatched claims have a branch without the open
    // condition, and history leaves them out, so a claimant keeps finding them here.
    return {
      $or: [
        { fromAgentId: id, flow: "from_agent", open: true },
        { toAgentId: id, flow: "to_agent", open: true },
        { toAgentId: id, flow: "to_agent", status: "unmatched" },
      ],
    };
  }
  // The mirror image of outgoing: transfers started by somebody else. A draft stays hidden from
  // the receiving agent until it is sent.
  return {
    open: true,
    $or: [
      { toAgentId: id, flow: { $ne: "to_agent" }, status: { $ne: "draft" } },
      { fromAgentId: id, flow: { $ne: "from_agent" } },
    ],
  };
}

export async function list(
  actor: Actor,
  query: { box?: unknown; page?: unknown; limit?: unknown },
) {
  assertAgentSide(actor);
  const { limit, skip } = readPaging(query, PAGE_SIZE, MAX_PAGE_SIZE);
  const filter = boxFilter(actor, query.box);
  // A matched claim is updated after it was made. Moving up in the list would reveal the match.
  const newest = query.box === "outgoing" ? "createdAt" : "updatedAt";
  // The total uses the same filter as the page. The _id in the sort breaks ties between equal
  // dates, without which a transfer could appear on two pages or on none.
  const [transfers, total] = await Promise.all([
    CompanyTransfers.find(filter)
      .sort({ [newest]: -1, _id: -1 })
      .skip(skip)
      .limit(limit)
      .lean(),
    CompanyTransfers.countDocuments(filter),
  ]);
  const items = await Promise.all(transfers.map((t) => viewOf(t, roleIn(t, actor) ?? "to")));
  return { items, total };
}

export async function summary(actor: Actor): Promise<{ actionCount: number }> {
  // Only an owner is asked for answers, so others get 0 without a query.
  if (!isOwner(actor)) return { actionCount: 0 };
  const open = await CompanyTransfers.find({
    open: true,
    $or: [{ fromAgentId: actor.id }, { toAgentId: actor.id }],
  })
    .select("flow status approvals fromAgentId toAgentId")
    .lean();
  // The fields selected above are all that these documents contain. A rule in roleIn or
  // hasToAnswer that starts to read another field needs it added there, or it will see undefined.
  const waiting = open.filter((t) => {
    const role = roleIn(t, actor);
    return role !== null && hasToAnswer(t, role);
  });
  return { actionCount: waiting.length };
}
