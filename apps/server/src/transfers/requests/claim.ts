/**
 * A new agent asks to take over a company, by a one-time code or by the employer's references. Whatever the
 * search finds, the claimant gets the same response, audit entry and live event.
 */
import type { ClaimInput } from "@quorvex/contracts/api/companyTransfers";
import { ukToday } from "@quorvex/rules/calendar/days";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import {
  bareCode,
  type ClaimRefs,
  claimRefs,
  maskPayeRef,
  refsOf,
} from "@quorvex/rules/transfers/references";
import { notTransferable } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import type { Types } from "mongoose";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { logFor } from "../../platform/log.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { Users } from "../../records/accounts/users.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { gatherOpenItems } from "../openWork/gatherOpenItems.ts";
import { type Actor, assertOwner } from "../shared/actors.ts";
import { type MovingCompany, readCompanies, readCompany } from "../shared/companies.ts";
import { askDirector, directorApproval, directorRequired } from "../shared/directors.ts";
import { assertMayStart, CLAIMS_PER_DAY, type DailyLimit } from "../shared/limits.ts";
import { adminAlert, audit, emailTo, live, namesForNotice, tell } from "../shared/notices.ts";
import { updateWhere } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { acceptanceOf } from "./answers.ts";
import {
  companyFacts,
  insertTransfer,
  type NewTransfer,
  nextRef,
  openTransfer,
  openWorkFields,
} from "./newTransfer.ts";
import { redeemCode } from "./transferCodes.ts";

/** The companies of all agents with these references. They are stored as they were typed, so with any spacing. */
export async function companiesByRefs(refs: ClaimRefs): Promise<MovingCompany[]> {
  // `claimRefs` lets only letters and digits through, so nothing needs escaping.
  const anySpacing = `^${refs.aoRef.replaceAll("", String.raw`\s*`)}$`;
  const companies = await readCompanies({
    accountOfficeReference: { $regex: anySpacing, $options: "i" },
  });
  return companies.filter((company) => refsOf(normalizeRefs(company)) === refsOf(refs));
}

interface Search {
  lookup: CompanyTransfer["lookup"];
  found: MovingCompany[];
}

async function search(claimantId: Types.ObjectId, body: Untrusted<ClaimInput>): Promise<Search> {
  if (body.method === "code") {
    const company = await readCompany(await redeemCode(body.code, claimantId));
    const maskedRef = `•••${bareCode(body.code).slice(-4)}`;
    return { lookup: { method: "code", maskedRef }, found: company ? [company] : [] };
  }
  if (body.method !== "refs") throw refusal.input("method");
  const refs = claimRefs(body.employerPayeRef, body.accountsOfficeRef);
  if (!refs) throw refusal.input("refs");
  const maskedRef = maskPayeRef(refs.officeNo, refs.payeRef);
  return { lookup: { method: "refs", maskedRef }, found: await companiesByRefs(refs) };
}

/**
 * The claimant's own records are no match. One agent's records that can't move are left out. Records of several agents
 * always go to an administrator.
 */
function candidatesAmong(found: MovingCompany[], claimantId: Types.ObjectId): MovingCompany[] {
  const others = found.filter(({ agentId }) => !isSameId(agentId, claimantId));
  const isOneAgents = others.every(({ agentId }) => isSameId(agentId, others[0]?.agentId));
  return isOneAgents ? others.filter((company) => !notTransferable(company)) : others;
}

/** A match that can't go on is stored as an unmatched claim. A refusal would reveal the match. */
async function store(
  request: Omit<NewTransfer, "status">,
  candidates: MovingCompany[],
): Promise<CompanyTransfer> {
  const [company] = candidates;
  const isAmbiguous = candidates.length > 1;
  if (company && !isAmbiguous) {
    const director = directorApproval(await directorRequired(company._id));
    const fields = { ...request.fields, "approvals.director": director };
    const matched = await openTransfer(company, { ...request, status: "requested", fields });
    if (matched) return matched;
  }
  const queued = isAmbiguous && {
    adminQueue: true,
    adminReason: "multi_match",
    candidates: candidates.map(({ _id }) => _id),
  };
  const t = await insertTransfer({
    ...request,
    status: "unmatched",
    fields: { ...request.fields, ...queued },
  });
  // Only the administrators: the agents mustn't notice that there was a match.
  const isOneAgents = candidates.every(({ agentId }) => isSameId(agentId, company?.agentId));
  if (isAmbiguous) adminAlert(t, isOneAgents ? "multi_match_one_agent" : "multi_match");
  return t;
}

/** Checks a matched claim's open work and asks the current agent. Only the first call does anything. */
export async function claimMatchedAfter(claimed: CompanyTransfer, req?: Request): Promise<boolean> {
  const company = await readCompany(claimed.companyId);
  if (!company) return false;
  const [work, facts] = await Promise.all([
    gatherOpenItems(company, { toAgentId: claimed.toAgentId }),
    companyFacts(company),
  ]);
  const unchecked = { status: "requested", "openItems.checkedAt": null } as const;
  const t = await updateWhere(claimed, unchecked, { $set: { ...openWorkFields(work), ...facts } });
  if (!t) return false;

  const { companyName, toOffice } = await namesForNotice(t);
  const { ref, fromAgentId } = t;
  const deadline = t.deadlines.expiresAt ?? t.createdAt;
  const params = { officeName: toOffice, companyName, dueDate: ukToday(deadline) };
  await audit(req, ACTIONS.COMPANY_TRANSFER_REQUESTED, t, { agentIds: [fromAgentId], companyName });
  await tell(fromAgentId, "transferNeedsApproval", t, params, "warning");
  await emailTo(fromAgentId, "transfer-request", {
    ref,
    counterpartOffice: toOffice,
    companyName,
    deadline,
  });
  await live(t, [fromAgentId]);
  await askDirector(t);
  return true;
}

export async function claim(actor: Actor, body: Untrusted<ClaimInput>, req?: Request) {
  assertOwner(actor);
  const acceptance = await acceptanceOf(actor, body);
  const isBanned = await Users.exists({
    _id: actor.id,
    transferClaimBanUntil: { $gt: new Date() },
  });
  if (isBanned) throw refusal.forbidden();
  const method = body.method === "code" ? "code" : "refs";
  const dailyLimit: DailyLimit = {
    limit: CLAIMS_PER_DAY[method],
    counted: { flow: "to_agent", "lookup.method": method },
  };
  // Checked before the search, too, which uses up a code.
  await assertMayStart(actor.id, dailyLimit);
  const { lookup, found } = await search(actor.id, body);

  const t = await store(
    {
      ref: await nextRef(),
      flow: "to_agent",
      toAgentId: actor.id,
      actor,
      req,
      event: "create",
      dailyLimit,
      fields: { lookup, "approvals.toAgent": acceptance },
    },
    candidatesAmong(found, actor.id),
  );
  await audit(req, ACTIONS.COMPANY_TRANSFER_REQUESTED, t, {
    agentIds: [actor.id],
    companyName: "",
  });
  await live({ ...t, status: "requested" }, [actor.id]);
  if (t.open)
    afterAnswer(logFor("companyTransfer.claim"), "not announced:", () => claimMatchedAfter(t, req));
  return { id: t._id, ref: t.ref, status: "requested" } as const;
}
