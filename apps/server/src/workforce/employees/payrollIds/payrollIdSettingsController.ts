/** How a company numbers its employees, and checks of IDs that are being typed or imported. */
import type { payrollIdsApi, NumberingView } from "@quorvex/contracts/api/payrollIds";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import { ownerCheck } from "../../../core/access/ownerCheck.ts";
import { callerId, companyOf } from "../../../core/access/signedInRequest.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import type { RouteResponse } from "../../../platform/requests/routes.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { bulkCheck, ownerToShow } from "./idChecks.ts";
import { type NumberedCompany, raiseCounter } from "./numbering.ts";
import { auditNumbering } from "./numberingAudit.ts";
import {
  effectiveSettings,
  normaliseSettings,
  patternFor,
  previewSettings as previewOf,
  storeSettings,
} from "./numberingSettings.ts";
import { settingsRefused, settingsHandler } from "./settingsFrame.ts";
import {
  AMBIGUOUS,
  BAD_EMPLOYEE_ID,
  COMPANY_NOT_FOUND,
  NEXT_NUMBER,
  nextNumberUsed,
  OWNER_ONLY,
  TOO_LONG,
} from "./settingsRefusals.ts";
import { takenBy } from "./usedIds.ts";

const MOST_IDS = 5_000;
const HIGHEST_NEXT_NUMBER = 1_000_000_000_000;

async function viewOf(company: NumberedCompany, canEdit: boolean): Promise<NumberingView> {
  const { settings: effective, from } = await effectiveSettings(company);
  const preview = await previewOf(company, effective);
  return { own: company.payrollIdSettings ?? null, effective, from, preview, canEdit };
}

/** Responds with the owner's view of the settings after a change. */
async function answerChanged(
  res: RouteResponse<typeof payrollIdsApi.settings>,
  companyId: CompanyRecord["_id"],
): Promise<unknown> {
  const company = await Companies.findById(companyId).lean();
  return company
    ? res.json({ success: true, data: await viewOf(company, true) })
    : refused(404, COMPANY_NOT_FOUND);
}

export const getSettings = settingsHandler<typeof payrollIdsApi.settings>(
  "payrollIdSettings.get",
  async (req, res) => {
    const company = companyOf(req);
    const { ok: canEdit } = await ownerCheck(req, company);
    res.json({ success: true, data: await viewOf(company, canEdit) });
  },
);

export const previewSettings = settingsHandler<typeof payrollIdsApi.preview>(
  "payrollIdSettings.preview",
  async (req, res) => {
    const company = companyOf(req);
    const { settings, count, extraIds } = req.body;
    const read = normaliseSettings(settings, company.companyName ?? "");
    if (!read.ok) return settingsRefused(read);
    const preview = await previewOf(company, read.value, count, listOf(extraIds));
    return res.json({ success: true, data: { settings: read.value, preview } });
  },
);

function listOf(sent: unknown): unknown[] {
  return Array.isArray(sent) ? sent.slice(0, MOST_IDS) : [];
}

/** The requested next number: null if absent, NaN if invalid. */
function nextNumberOf(sent: unknown): number | null {
  if (sent === undefined || sent === null || sent === "") return null;
  return typeof sent === "number" || typeof sent === "string" ? Number(sent) : Number.NaN;
}

export const putSettings = settingsHandler<typeof payrollIdsApi.setSettings>(
  "payrollIdSettings.put",
  async (req, res) => {
    const company = companyOf(req);
    const owner = await ownerCheck(req, company);
    if (!owner.ok) return refused(owner.status, OWNER_ONLY);
    const { body } = req;
    const read = normaliseSettings(body.settings, company.companyName ?? "");
    if (!read.ok) return settingsRefused(read);
    const { tooLong, ambiguous, candidates, highestNumber, highestUsed } = await previewOf(
      company,
      read.value,
    );
    if (tooLong) return refused(400, TOO_LONG);
    if (ambiguous) return refused(409, AMBIGUOUS, { candidates });
    const nextNumber = nextNumberOf(body.nextNumber);
    if (nextNumber !== null) {
      const isNumber = Number.isInteger(nextNumber) && nextNumber >= 1;
      if (!isNumber || nextNumber > HIGHEST_NEXT_NUMBER) return refused(400, NEXT_NUMBER);
      if (nextNumber <= highestNumber) {
        return refused(400, nextNumberUsed(highestUsed), { highestUsed, highestNumber });
      }
    }

    const { _id } = company;
    const settings = { ...read.value, updatedAt: new Date(), updatedBy: callerId(req) };
    const before = await storeSettings(_id, settings);
    if (nextNumber !== null) {
      const { pattern } = await patternFor(company, read.value);
      await raiseCounter(_id, pattern, nextNumber - 1);
    }
    await auditNumbering(req, company, { before, settings, nextNumber });
    return answerChanged(res, _id);
  },
);

/** The company falls back to its account's defaults, or to the series detected from its IDs. */
export const deleteSettings = settingsHandler<typeof payrollIdsApi.resetSettings>(
  "payrollIdSettings.delete",
  async (req, res) => {
    const company = companyOf(req);
    const owner = await ownerCheck(req, company);
    if (!owner.ok) return refused(owner.status, OWNER_ONLY);
    const before = await storeSettings(company._id, null);
    await auditNumbering(req, company, { before, settings: null, meta: { reset: true } });
    return answerChanged(res, company._id);
  },
);

/** Checks an ID while it is being typed. The employee's own IDs don't count as taken. */
export const checkId = settingsHandler<typeof payrollIdsApi.check>(
  "payrollIdSettings.check",
  async (req, res) => {
    const company = companyOf(req);
    const { id, employeeId, isMoving } = req.query;
    const valid = validatePayrollId(id);
    if (!valid.ok) return res.json({ success: true, data: { ...valid, bad: valid.bad ?? "" } });
    if (employeeId && !isRecordId(employeeId)) return refused(400, BAD_EMPLOYEE_ID);
    const own = isRecordId(employeeId) ? employeeId : null;
    const holder = await takenBy(company._id, own, valid.id, isMoving === "true");
    if (holder === null) return res.json({ success: true, data: valid });
    const owner = await ownerToShow(holder);
    return res.json({ success: true, data: { ok: false, reason: "taken", owner } });
  },
);

/** Checks the IDs and NI numbers of a file before it is imported. */
export const checkBulk = settingsHandler<typeof payrollIdsApi.checkBulk>(
  "payrollIdSettings.checkBulk",
  async (req, res) => {
    const { ids, nicNumbers, isMoving } = req.body;
    const numbers = listOf(nicNumbers).map(textOf);
    const data = await bulkCheck(companyOf(req)._id, listOf(ids), numbers, isMoving === true);
    res.json({ success: true, data });
  },
);
