/** What a director does in the phone app. Each step needs a step-up. */
import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { ukToday } from "@quorvex/rules/calendar/days";
import { DAYS, daysAfter } from "@quorvex/rules/transfers/transferRules";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { findAgentByCode } from "../agentCodes.ts";
import { gatherOpenItems } from "../openWork/gatherOpenItems.ts";
import { completeIfApproved, giveApproval } from "../requests/approvals.ts";
import { close } from "../requests/closing.ts";
import { inviteNewAgent } from "../requests/create.ts";
import { raiseConcern } from "../requests/dispute.ts";
import {
  assertNoneOpen,
  companyFacts,
  nextRef,
  openTransfer,
  openWorkFields,
} from "../requests/newTransfer.ts";
import { closeCodes, issueCode, type IssuedCode } from "../requests/transferCodes.ts";
import { assertTransferable, readCompany } from "../shared/companies.ts";
import { awaitsDirector } from "../shared/directors.ts";
import { noteOf, reasonOf } from "../shared/input.ts";
import { assertMayStart, type DailyLimit, DIRECTOR_PER_DAY } from "../shared/limits.ts";
import {
  audit,
  informedAgents,
  liveToInformed,
  namesForNotice,
  tell,
  tellAll,
} from "../shared/notices.ts";
import { assertNotExpired, reread } from "../shared/state.ts";
import { refusal, unlessChanged } from "../shared/transferError.ts";
import {
  type DirectorIdentity,
  directorLoad,
  steppedUp,
  type WriteOptions,
} from "./directorAccess.ts";
import { directorMayCancel, directorView } from "./directorViews.ts";

const BY_DIRECTOR = { byDirector: true };
/**
 * The same limit is used twice in a start: `assertMayStart` checks it early, and `openTransfer`
 * receives it again with the new record.
 */
const DAILY_LIMIT: DailyLimit = { limit: DIRECTOR_PER_DAY, counted: { flow: "director" } };

/**
 * Runs after the transfer is stored. The names are read once and shared by the audit entry, the
 * notice and the invitation. `dueDate` is the UK calendar day of the same `answerBy` that was
 * stored as the current agent's deadline, so the notice and the record agree.
 */
async function announceStart(t: CompanyTransfer, answerBy: Date): Promise<void> {
  const names = await namesForNotice(t);
  const { companyName, toOffice } = names;
  const params = { officeName: toOffice, companyName, dueDate: ukToday(answerBy) };
  await audit(undefined, ACTIONS.COMPANY_TRANSFER_REQUESTED, t, {
    companyName,
    extra: BY_DIRECTOR,
  });
  await tell(t.fromAgentId, "transferDirectorStarted", t, params, "warning");
  await inviteNewAgent(t, names);
  await liveToInformed(t);
}

/**
 * Opens a transfer in the `director` flow. The refusals come first, so nothing is stored or
 * announced for a young link, a company that can't be transferred, an unknown agent code, an open
 * transfer or a used-up daily limit. The director's own approval is stored with the new record, so
 * no separate approve step follows.
 */
export async function directorStart(
  dir: DirectorIdentity,
  { agentCode, note }: { agentCode: unknown; note: unknown },
  opts: WriteOptions,
): Promise<DirectorTransfer> {
  const { companyId, young, actor, approval } = await steppedUp(dir, opts);
  // Unlike a rejection, which a young link may still raise as a concern, a start is refused
  // outright.
  if (young) throw refusal.directorTooNew();
  const company = await readCompany(companyId);
  assertTransferable(company);
  const { id: toAgentId } = await findAgentByCode(agentCode, company.agentId);
  await assertNoneOpen(company);
  await assertMayStart(actor.id, DAILY_LIMIT);

  // Calculated once, because the stored deadline and the date in the current agent's notice must
  // be the same.
  const answerBy = daysAfter(new Date(), DAYS.fromAgentSilent);
  const t = await openTransfer(company, {
    ref: await nextRef(),
    flow: "director",
    status: "requested",
    toAgentId,
    actor,
    event: "director_start",
    note: noteOf(note),
    dailyLimit: DAILY_LIMIT,
    fields: {
      // Blockers don't refuse a director, who can't clear them. The completion waits for them.
      ...openWorkFields(await gatherOpenItems(company, { toAgentId })),
      ...(await companyFacts(company)),
      "approvals.director": approval,
      "deadlines.fromAgentAdminAt": answerBy,
    },
  });
  // `openTransfer` can still return nothing although `assertNoneOpen` has passed. The start then
  // ends as an "open" refusal, before anybody is told of it.
  if (!t) throw refusal.open();
  await announceStart(t, answerBy);
  return directorView(t);
}

/** The current agent's time to answer starts with the director's approval, and ends with the request at the latest. */
function answerWindow({ flow, approvals, deadlines: { expiresAt } }: CompanyTransfer) {
  // Nothing is set when the current agent made the offer itself or has already answered, so an
  // existing deadline stays untouched.
  if (flow === "from_agent" || approvals.fromAgent.state !== "pending") return {};
  const full = daysAfter(new Date(), DAYS.fromAgentSilent);
  // Takes the earlier of the two dates. If the full window would end on the 20th but the request
  // expires on the 15th, the agent has until the 15th. Without an `expiresAt` the full window
  // applies.
  return { "deadlines.fromAgentAdminAt": expiresAt && expiresAt < full ? expiresAt : full };
}

/**
 * Stores the approval first, then audits and announces it, and only then tries to complete. The
 * notices therefore describe the approval, while the returned view shows the state after
 * `completeIfApproved`, which may already be a later status.
 */
export async function directorApprove(
  dir: DirectorIdentity,
  id: unknown,
  opts: WriteOptions,
): Promise<DirectorTransfer> {
  const director = await steppedUp(dir, opts);
  const asked = await directorLoad(director, id);
  if (!awaitsDirector(asked)) throw refusal.state();
  assertNotExpired(asked);
  const { actor, approval } = director;
  const set = answerWindow(asked);
  // From here on `t` is used and not `asked`, which was read before the approval and doesn't
  // contain it or the new deadline.
  const t = await giveApproval(asked, {
    party: "director",
    approval,
    event: "director_approve",
    set,
    actor,
  });
  await audit(undefined, ACTIONS.COMPANY_TRANSFER_APPROVED, t, { extra: BY_DIRECTOR });
  await tellAll(informedAgents(t), "transferDirectorApproved", t);
  await liveToInformed(t);
  return directorView(await completeIfApproved(t, { actor }));
}

/**
 * Has two outcomes. An established Owner closes the request. A young one raises a concern, and the
 * request is not closed here. A reason is read in both cases, before the paths part.
 */
export async function directorReject(
  dir: DirectorIdentity,
  id: unknown,
  body: { reason: unknown },
  opts: WriteOptions,
): Promise<DirectorTransfer> {
  const director = await steppedUp(dir, opts);
  const asked = await directorLoad(director, id);
  if (!awaitsDirector(asked)) throw refusal.state();
  const reason = reasonOf(body.reason);
  const { young, actor, approval } = director;
  if (young) {
    // The current agent might have linked a new Owner only to block the move, so an administrator decides.
    if (asked.dispute.clearedDirector) throw refusal.state();
    return directorView(await raiseConcern(asked, "director", reason, { actor }));
  }
  // `state` must come after the spread, because `approval` carries "approved" from `steppedUp`.
  // The rest, such as time, link and device, is kept as the record of who rejected.
  const set = { "approvals.director": { ...approval, state: "rejected" } };
  // The close is tied to an approval that is still pending, since another Owner of the company may
  // have answered after `asked` was read.
  const where = { "approvals.director.state": "pending" } as const;
  return directorView(await close(asked, "reject", { actor, reason, set, where }));
}

export async function directorCancel(
  dir: DirectorIdentity,
  id: unknown,
  opts: WriteOptions,
): Promise<DirectorTransfer> {
  const director = await steppedUp(dir, opts);
  const t = await directorLoad(director, id);
  if (!directorMayCancel(t)) throw refusal.state();
  // Kept as a function because it may run twice: first on the record loaded above and, if that
  // record has changed meanwhile, on a fresh copy. The second attempt isn't wrapped in
  // `unlessChanged`, so its failure reaches the caller.
  const cancel = (current: CompanyTransfer) => close(current, "cancel", { actor: director.actor });
  // The new agent may accept at this very moment. That must not defeat the cancel.
  return directorView((await unlessChanged(cancel(t))) ?? (await cancel(await reread(t))));
}

/**
 * Takes no company from the caller. The code is issued for the company of the Owner link, with the
 * phone account recorded as its creator.
 */
export async function directorCreateCode(
  dir: DirectorIdentity,
  opts: WriteOptions,
): Promise<IssuedCode> {
  const { companyId, accountId } = await steppedUp(dir, opts);
  return issueCode(await readCompany(companyId), {
    createdBy: accountId,
    createdByType: "director",
  });
}

export async function directorRevokeCode(
  dir: DirectorIdentity,
  opts: WriteOptions,
): Promise<{ revoked: number }> {
  // Works on the whole company and not on one code, so the caller needs no code id.
  return closeCodes((await steppedUp(dir, opts)).companyId);
}

/**
 * The given id only identifies the agent. All accesses of that agent to this company that aren't
 * revoked yet end together: with three accesses, one of them revoked earlier, two are changed.
 */
export async function directorRevokeArchive(
  dir: DirectorIdentity,
  archiveId: unknown,
  opts: WriteOptions,
): Promise<{ revoked: true }> {
  const { companyId, accountId } = await steppedUp(dir, opts);
  if (!isRecordId(archiveId)) throw refusal.notFound();
  // `companyId` in the query keeps a director from ending an access to another company by its id.
  const access = await CompanyArchiveAccess.findOne({ _id: archiveId, companyId }).lean();
  if (!access) throw refusal.notFound();
  // Each move away from this agent has given it an access of its own. The director sees and ends them as one.
  const { modifiedCount } = await CompanyArchiveAccess.updateMany(
    { companyId, agentId: access.agentId, revokedAt: null },
    { $set: { revokedAt: new Date(), revokedBy: accountId, revokedByType: "director" } },
  );
  // Happens when every access of the agent had been revoked before, for example on a repeated
  // call. It stops here, so the audit log gets no second entry for it.
  if (modifiedCount === 0) throw refusal.notFound();
  await auditLog({
    action: ACTIONS.COMPANY_ARCHIVE_REVOKED,
    category: "Company",
    actorIdOverride: access.agentId,
    companyId,
    entity: { type: "Company", id: companyId, name: access.snapshot?.name },
    meta: { ...BY_DIRECTOR, archiveId },
  });
  return { revoked: true };
}
