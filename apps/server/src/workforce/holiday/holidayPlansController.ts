/** The planned days of long holidays: those of a whole run, and the change of one. */
import type { holidayApi } from "@quorvex/contracts/api/holiday";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { mayBePlannedTo } from "@quorvex/rules/holiday/holidayOfRow";
import type { PlanningEmployee } from "@quorvex/rules/holiday/holidayPlans";
import { holidayRefusal } from "@quorvex/rules/holiday/holidayRefusals";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { HolidayRecords } from "../../records/workforce/holidayRecords.ts";
import { plannedFor } from "./holidayPlans.ts";
import { PAYDATE_INVALID, PLAN_ID_INVALID, PLAN_NOT_FOUND } from "./holidayRefusals.ts";

/**
 * Takes the `field` off the refusal, so the response names no form field.
 */
const { field: _field, ...PLAN_INVALID } = holidayRefusal("HOLIDAY_PLAN_INVALID");

/**
 * Ids beyond this number are dropped without a refusal, so those employees are missing from the
 * answer.
 */
const MOST_EMPLOYEES = 5_000;

/**
 * Answers with the days left by employee id. An employee without days left has no entry, and a
 * body without a list of ids gets an empty object.
 */
export const planned = routeHandler<typeof holidayApi.planned>(
  "holidayController planned",
  async (req, res) => {
    const { payDate, employeeIds } = req.body;
    if (!isDay(payDate)) return refused(400, PAYDATE_INVALID);
    // Filters before it cuts, so invalid ids don't use up places.
    const ids = (Array.isArray(employeeIds) ? employeeIds : [])
      .filter(isRecordId)
      .slice(0, MOST_EMPLOYEES);
    const companyId = companyOf(req)._id;
    // The company in the filter keeps out employees of other companies, whose ids the body could
    // name.
    const employees = await Employees.find({ _id: { $in: ids }, companyId })
      .select("payrollType statutorySickPay.qualifyingDays")
      .lean<PlanningEmployee[]>();
    // A Map would turn into `{}` in JSON.
    const data = Object.fromEntries(await plannedFor({ companyId, employees, payDate }));
    return res.json({ success: true, data });
  },
);

/** Moves the last planned day, or removes what is left of the plan; what the payroll paid stays as it is. */
export const putPlan = routeHandler<typeof holidayApi.putPlan>(
  "holidayController putPlan",
  async (req, res) => {
    const { recordId } = req.params;
    if (!isRecordId(recordId)) return refused(400, PLAN_ID_INVALID);
    const companyId = companyOf(req)._id;
    // A plan needs a holiday with both dates. The update below uses the same filter, so a record
    // that is deleted or loses its dates in between gets a 404 too.
    const ofDates = { _id: recordId, companyId, from: { $ne: null }, to: { $ne: null } };
    const holiday = await HolidayRecords.findOne(ofDates).select("to").lean();
    if (!holiday?.to) return refused(404, PLAN_NOT_FOUND);
    const { plannedTo: sent = null } = req.body;
    // A missing value, null and an empty text each remove the plan.
    const plannedTo = sent === "" ? null : sent;
    if (plannedTo !== null && !mayBePlannedTo(plannedTo, holiday.to)) {
      return refused(400, PLAN_INVALID);
    }

    // Mongoose returns the record as it was before the update, which gives the audit log the old
    // day.
    const before = await HolidayRecords.findOneAndUpdate(ofDates, { plannedTo }).lean();
    if (!before) return refused(404, PLAN_NOT_FOUND);
    await auditLog({
      req,
      action: ACTIONS.PAYROLL_HOLIDAY_PLAN_UPDATED,
      entity: { type: "HolidayRecord", id: before._id, name: "planned holiday" },
      companyId,
      before: { plannedTo: before.plannedTo ?? null },
      after: { plannedTo },
      meta: { employeeId: String(before.employeeId) },
    });
    return res.json({ success: true, data: { recordId, plannedTo } });
  },
);
