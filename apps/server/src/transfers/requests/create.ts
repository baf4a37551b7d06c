/** The current agent's request. A team member can only prepare it, as a draft that the owner submits. */
import type {
  CreateTransferInput,
  SubmitTransferInput,
} from "@quorvex/contracts/api/companyTransfers";
import type { Request } from "express";
import type { Types } from "mongoose";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { findAgentByCode } from "../agentCodes.ts";
import {
  hasSelection,
  pickSelection,
  type Selection,
  selectionFields,
} from "../openWork/fileSelection.ts";
import { gatherOpenItems } from "../openWork/gatherOpenItems.ts";
import { type Actor, assertAgentSide, companyForFrom, loadAs } from "../shared/actors.ts";
import { assertTransferable, type MovingCompany } from "../shared/companies.ts";
import { askDirector, directorApproval, directorRequired } from "../shared/directors.ts";
import { noteOf } from "../shared/input.ts";
import { assertMayStart, CREATE_PER_DAY, type DailyLimit } from "../shared/limits.ts";
import {
  audit,
  emailTo,
  liveToInformed,
  type Names,
  namesForNotice,
  tell,
} from "../shared/notices.ts";
import { move, type TransferFields } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { type View, viewOf } from "../views.ts";
import {
  assertNoneOpen,
  companyFacts,
  freshLife,
  nextRef,
  openTransfer,
  openWorkFields,
} from "./newTransfer.ts";

/**
 * Used twice in one request: create checks the limit early, before the slower look at open work,
 * and insertTransfer checks it again to number the record it stores.
 */
const DAILY_LIMIT: DailyLimit = { limit: CREATE_PER_DAY };

/** Without a director, the owner's declaration that the client instructed the move stands in for the client. */
function ownersConsent({ id }: Actor, hasDirector: boolean, declared: unknown): TransferFields {
  // Just the boolean true counts, so the text "true" from a form is refused. If a director must
  // approve, the declaration isn't needed and no attestation is stored.
  if (!hasDirector && declared !== true) throw refusal.declaration();
  // One object for both entries, so that the approval and the attestation carry the same person
  // and the same moment.
  const signed = { by: id, at: new Date() };
  return {
    "approvals.fromAgent": { state: "approved", ...signed, note: "" },
    ...(!hasDirector && { attestation: { clientInstruction: true, ...signed } }),
  };
}

/** The fields that store the request's options and warnings. Refuses if open work blocks the move. */
async function checkedOptions(
  company: MovingCompany,
  toAgentId: Types.ObjectId,
  selection: Selection,
  yearEndHandedOver: boolean,
): Promise<TransferFields> {
  const { copyFileIds } = selection;
  // Both create and submit come through here, so a draft is checked again when it is sent.
  // Blockers that turned up in the meantime stop it then; warnings don't stop it and are stored
  // with the request.
  const work = await gatherOpenItems(company, { toAgentId, yearEndHandedOver, copyFileIds });
  if (work.blockers.length > 0) throw refusal.blocked(work.blockers);
  return {
    ...selectionFields(selection),
    ...openWorkFields(work),
    "options.yearEndHandedOver": yearEndHandedOver,
  };
}

/** Neither the inbox item nor the mail names the company. */
export async function inviteNewAgent(t: CompanyTransfer, { fromOffice }: Names): Promise<void> {
  await tell(t.toAgentId, "transferIncoming", t, { officeName: fromOffice }, "warning");
  await emailTo(t.toAgentId, "transfer-request", {
    ref: t.ref,
    counterpartOffice: fromOffice,
    deadline: t.deadlines.expiresAt ?? t.createdAt,
  });
}

/**
 * For a request that the new agent may see: create calls it unless it made a draft, and submit
 * calls it once the draft has been sent. The record is stored before this runs, and the steps run
 * one after another.
 */
async function announceRequest(t: CompanyTransfer, req?: Request): Promise<void> {
  await audit(req, ACTIONS.COMPANY_TRANSFER_REQUESTED, t);
  await inviteNewAgent(t, await namesForNotice(t));
  await liveToInformed(t);
  await askDirector(t);
}

/**
 * Tells the owner alone. The new agent and the director must not learn of a draft, so neither
 * inviteNewAgent nor askDirector is called here; submit reaches them later through
 * announceRequest.
 */
async function announceDraft(
  t: CompanyTransfer,
  { companyName }: MovingCompany,
  req?: Request,
): Promise<void> {
  await audit(req, ACTIONS.COMPANY_TRANSFER_DRAFTED, t, { companyName });
  await tell(t.fromAgentId, "transferDraft", t, { companyName }, "warning");
  await liveToInformed(t);
}

export async function create(
  actor: Actor,
  body: Untrusted<CreateTransferInput>,
  req?: Request,
): Promise<View> {
  // The checks up to checkedOptions store no transfer, so a refusal by one of them leaves the
  // company without a marker.
  assertAgentSide(actor);
  const company = await companyForFrom(actor, body.companyId);
  assertTransferable(company);
  const target = await findAgentByCode(body.agentCode, company.agentId);
  const isDraft = actor.type === "team";
  const hasDirector = await directorRequired(company._id);
  // A draft carries no consent, whatever the team member declares. The owner signs in submit.
  const consent = isDraft ? {} : ownersConsent(actor, hasDirector, body.clientInstruction);
  // A quick refusal only. Another request can still be stored between this check and openTransfer,
  // whose null result is what settles it.
  await assertNoneOpen(company);
  await assertMayStart(actor.id, DAILY_LIMIT);
  const selection = await pickSelection(company, body);
  const options = await checkedOptions(
    company,
    target.id,
    selection,
    body.yearEndHandedOver === true,
  );

  // nextRef has already counted up when openTransfer starts, so a request that loses to another
  // one leaves a gap in the references.
  const t = await openTransfer(company, {
    ref: await nextRef(),
    flow: "from_agent",
    status: isDraft ? "draft" : "requested",
    toAgentId: target.id,
    actor,
    req,
    event: isDraft ? "draft" : "create",
    note: noteOf(body.note),
    dailyLimit: DAILY_LIMIT,
    fields: {
      ...consent,
      ...options,
      ...(await companyFacts(company)),
      "approvals.director": directorApproval(hasDirector),
    },
  });
  if (!t) throw refusal.open();
  await (isDraft ? announceDraft(t, company, req) : announceRequest(t, req));
  return viewOf(t, "from");
}

/**
 * Turns a stored draft into a request. The company and its open work are checked afresh, since
 * both may have changed since the draft was made, but no new record is stored and the daily limit
 * isn't counted again.
 */
export async function submit(
  actor: Actor,
  id: unknown,
  body: Untrusted<SubmitTransferInput>,
  req?: Request,
): Promise<View> {
  const draft = await loadAs("from", actor, id);
  if (draft.status !== "draft") throw refusal.state();
  const company = await companyForFrom(actor, String(draft.companyId));
  assertTransferable(company);
  // Whether a director is needed comes from the draft as it was stored; directorRequired isn't
  // asked again here.
  const consent = ownersConsent(actor, draft.approvals.director.required, body.clientInstruction);
  const selection = hasSelection(body) ? await pickSelection(company, body) : draft.options;
  // Sending can add this statement but not withdraw it: with true in the draft and false in the
  // body, the result is still true.
  const handedOver = body.yearEndHandedOver === true || draft.options.yearEndHandedOver;
  const options = await checkedOptions(company, draft.toAgentId, selection, handedOver);

  // freshLife restarts the deadline, so the days spent as a draft aren't taken from the time to
  // answer.
  const t = await move(draft, "submit", {
    actor,
    req,
    set: { ...consent, ...options, ...freshLife() },
  });
  await announceRequest(t, req);
  return viewOf(t, "from");
}
