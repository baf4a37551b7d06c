/** The day on which a company's holiday year starts; without one it starts with each employee's employment. */
import type { holidayApi } from "@quorvex/contracts/api/holiday";
import type { YearStart } from "@quorvex/contracts/holiday";
import { holidayRefusal } from "@quorvex/rules/holiday/holidayRefusals";
import { yearStartSetting } from "@quorvex/rules/holiday/leaveYear";
import { ownerCheck } from "../../core/access/ownerCheck.ts";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { auditCompany } from "../companies/companyAudit.ts";
import { COMPANY_NOT_FOUND } from "../companies/companyHandler.ts";
import { refused } from "../../platform/requests/refused.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { NOT_SIGNED_IN, OWNER_ONLY } from "./holidayRefusals.ts";

/**
 * Leaves out `field`, so the refusal points at no form field.
 */
const { field: _field, ...YEAR_INVALID } = holidayRefusal("HOLIDAY_YEAR_INVALID");

/**
 * Reads the stored setting by the same rule that checks a sent one.
 */
function yearStartOf({ holidayYearStart }: Pick<Company, "holidayYearStart">): YearStart | null {
  return yearStartSetting(holidayYearStart);
}

/**
 * A missing setting removes the stored one, so a body with a bare month and day must not count as missing.
 */
function sentYearStart(body: Readonly<Record<string, unknown>>): unknown {
  // A body of `{ month: 4, day: 1 }` is returned whole and read as the setting. `{}` and `{
  // yearStart: null }` both give null, which removes the stored one.
  const isBare = body["month"] !== undefined || body["day"] !== undefined;
  return body["yearStart"] === undefined && isBare ? body : (body["yearStart"] ?? null);
}

/**
 * Someone who isn't the owner can still read the setting; the check only decides `canEdit`.
 */
export const getSettings = routeHandler<typeof holidayApi.getSettings>(
  "holidayController getSettings",
  async (req, res) => {
    const company = companyOf(req);
    const { ok: canEdit } = await ownerCheck(req, company);
    const yearStart = yearStartOf(company.toObject());
    return res.json({ success: true, data: { yearStart, canEdit } });
  },
);

/**
 * Checks the owner before it looks at the body, so others learn nothing about whether their values
 * were valid.
 */
export const putSettings = routeHandler<typeof holidayApi.putSettings>(
  "holidayController putSettings",
  async (req, res) => {
    const { _id, agentId } = companyOf(req);
    const owner = await ownerCheck(req, { agentId });
    if (!owner.ok) {
      return refused(owner.status, owner.status === 401 ? NOT_SIGNED_IN : OWNER_ONLY);
    }
    const sent = sentYearStart(req.body);
    const yearStart = sent === null ? null : yearStartSetting(sent);
    // Null from the rule means an invalid value here, but null in the request means removal.
    // Without the first test, a removal would be refused.
    if (sent !== null && yearStart === null) {
      return refused(400, YEAR_INVALID);
    }

    // Without a year start this holds just the time and the user, and isn't written.
    const stored = { ...yearStart, updatedAt: new Date(), updatedBy: owner.info.user._id };
    // The `agentId` that was checked is in the filter too. If the company gets another one before
    // the write, nothing is changed and the answer is 404. The returned document is the one before
    // the update, as the audit needs.
    const before = await Companies.findOneAndUpdate(
      { _id, agentId },
      yearStart ? { $set: { holidayYearStart: stored } } : { $unset: { holidayYearStart: 1 } },
    )
      .select("companyName holidayYearStart")
      .lean();
    if (!before) return refused(404, COMPANY_NOT_FOUND);
    await auditCompany(req, ACTIONS.COMPANY_HOLIDAY_YEAR_UPDATED, before, {
      before: { holidayYearStart: yearStartOf(before) },
      after: { holidayYearStart: yearStart },
    });
    return res.json({ success: true, data: { yearStart, canEdit: true } });
  },
);
