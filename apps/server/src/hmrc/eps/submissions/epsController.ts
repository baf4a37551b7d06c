/** Previews, creates, reads, revalidates and deletes a company's EPSs. */
import type { epsApi } from "@quorvex/contracts/api/eps";
import { SUPPORTED_TAX_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { yearLabel } from "@quorvex/rules/rti/epsCalendar";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { callerId, companyOf } from "../../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { pick } from "../../../platform/database/pick.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { DISCARDABLE, EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { currentAgentOf, withoutForeignContact } from "../../../core/transferLock/previousAgent.ts";
import {
  BEING_SENT,
  CHECK_FAILED,
  epsHandler,
  INVALID_YEAR,
  NOT_DELETABLE,
  NOT_EDITABLE,
  NOT_FOUND,
  OPEN_EXISTS,
  OTHER_OPEN,
} from "../epsRefusals.ts";
import { contentKey } from "../preparation/epsContent.ts";
import { type BuiltEps, type PreparedEps, prepareEps } from "../preparation/prepareEps.ts";
import { asOnlyOpenEps, epsName, forEps, SHOWN, type StoredEps } from "./epsFrame.ts";
import { cleanInput } from "./epsInput.ts";

const MOST_LISTED = 200;

export const preview = epsHandler<typeof epsApi.preview>(async (req, res) => {
  const input = cleanInput(req.body);
  const prepared = await prepareEps({ company: companyOf(req), input });
  const { ok, check, content, figures, epsValidation, status } = prepared;
  return res.json({ success: true, data: { ok, check, content, figures, epsValidation, status } });
});

export const list = epsHandler<typeof epsApi.list>(async (req, res) => {
  const { taxYearStart } = req.query;
  if (taxYearStart !== undefined && !/^\d+$/u.test(textOf(taxYearStart))) {
    return refused(400, INVALID_YEAR);
  }
  const ofYear = taxYearStart === undefined ? {} : { taxYearStart: Number(taxYearStart) };
  const data = await EpsSubmissions.find({ company: companyOf(req)._id, ...ofYear })
    .select(`${SHOWN} -epsJSON`)
    .sort({ createdAt: -1 })
    .limit(MOST_LISTED)
    .lean();
  return res.json({ success: true, data });
});

/** Hides the contact if a previous agent sent the EPS. */
async function shownTo(company: CompanyRecord, eps: StoredEps): Promise<StoredEps> {
  if (!eps.epsJSON?.agent) return eps;
  const agent = await currentAgentOf(company);
  return { ...eps, epsJSON: withoutForeignContact(eps.epsJSON, agent) };
}

export const getOne = forEps<typeof epsApi.get>(async ({ res, company, eps }) => {
  return res.json({ success: true, data: await shownTo(company, eps) });
});

/** The fields stored for an EPS that passed our rules. */
function builtFields({ check, content, figures, epsJSON, epsValidation, status }: BuiltEps) {
  const { resolved, warnings } = check;
  return { content, figures, resolved, warnings, epsJSON, epsValidation, submissionStatus: status };
}

export const create = epsHandler<typeof epsApi.create>(async (req, res) => {
  const company = companyOf(req);
  const input = cleanInput(req.body);
  const { taxYearStart, taxMonth } = input;

  const make = async () => {
    const prepared = await prepareEps({ company, input });
    const { check, figures } = prepared;
    if (!prepared.epsValidation) return refused(400, CHECK_FAILED, { check, figures });
    const eps = await EpsSubmissions.create({
      company: company._id,
      agentId: company.agentId,
      createdBy: callerId(req),
      taxYearStart,
      taxYear: yearLabel(taxYearStart),
      taxMonth,
      input,
      ...builtFields(prepared),
    });
    await auditLog({
      req,
      action: ACTIONS.EPS_CREATED,
      entity: { type: "EPS", id: eps._id, name: epsName(eps) },
      companyId: company._id,
      meta: { status: eps.submissionStatus },
    });
    const data = await EpsSubmissions.findById(eps._id).select(SHOWN).orFail().lean();
    return res.status(201).json({ success: true, data });
  };
  // An unsupported year can't have an open EPS, and `prepareEps` refuses it.
  if (!SUPPORTED_TAX_YEARS.includes(taxYearStart)) return make();
  return asOnlyOpenEps({ company: company._id, taxYearStart }, OPEN_EXISTS, make);
});

/** An EPS that the rules refuse keeps its content and message as they were. */
function checkedFields(prepared: PreparedEps) {
  if (prepared.epsValidation) return { ...builtFields(prepared), "hmrc.lastError": null };
  const { check, figures, status } = prepared;
  return {
    ...(figures && { figures }),
    warnings: check.warnings,
    submissionStatus: status,
    "hmrc.lastError": CHECK_FAILED.code,
  };
}

/** True if a check has found other figures than those that the user has seen. */
function hasMoved({ content: seen, resolved }: StoredEps, { content, check }: PreparedEps) {
  return content && contentKey(content, check.resolved) !== contentKey(seen, resolved);
}

export const revalidate = forEps<typeof epsApi.revalidate>(async ({ res, company, eps }) => {
  const { _id, taxYearStart, input, submissionStatus, updatedAt } = eps;
  if (!DISCARDABLE.includes(submissionStatus)) {
    return refused(409, NOT_EDITABLE, { data: { submissionStatus } });
  }
  return asOnlyOpenEps({ company: company._id, taxYearStart, _id }, OTHER_OPEN, async () => {
    const prepared = await prepareEps({ company, input, excludeEpsId: _id });
    const calledOff = hasMoved(eps, prepared) && { "hmrc.sendRequest": null };
    const stored = await EpsSubmissions.findOneAndUpdate(
      { _id, company: company._id, submissionStatus, updatedAt },
      { $set: { ...checkedFields(prepared), ...calledOff } },
      { returnDocument: "after" },
    )
      .select(SHOWN)
      .lean<StoredEps>();
    // Another user may have checked the EPS meanwhile, and sent it.
    const sameResult = { _id, company: company._id, submissionStatus: prepared.status };
    const checked =
      stored ?? (await EpsSubmissions.findOne(sameResult).select(SHOWN).lean<StoredEps>());
    if (!checked) return refused(409, BEING_SENT);
    const data = await shownTo(company, checked);
    return res.json({ success: true, data, check: prepared.check });
  });
});

/** An EPS that is in flight or accepted can't be deleted: it stays on record. */
export const remove = epsHandler<typeof epsApi.remove>(async (req, res) => {
  const eps = { _id: req.params.epsId, company: companyOf(req)._id };
  const discardable = { ...eps, submissionStatus: { $in: DISCARDABLE } };
  const { deletedCount } = await EpsSubmissions.deleteOne(discardable);
  if (deletedCount > 0) return res.json({ success: true });
  const kept = await pick(EpsSubmissions, ["submissionStatus"]).findOne(eps);
  if (!kept) return refused(404, NOT_FOUND);
  const { submissionStatus } = kept;
  return refused(409, NOT_DELETABLE, { data: { submissionStatus } });
});
