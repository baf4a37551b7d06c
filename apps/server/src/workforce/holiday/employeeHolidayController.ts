/** The holiday of one employee: for a pay run, and on the profile. */
import type { holidayApi } from "@quorvex/contracts/api/holiday";
import type { Employee } from "@quorvex/contracts/employee";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { atEarlierFrequency } from "@quorvex/rules/employment/payFrequencyChange";
import type { HolidayEmployee } from "@quorvex/rules/holiday/holidayFacts";
import { idText } from "@quorvex/rules/rti/fieldText";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
import { INFO_FIELDS, infoFor } from "./holidayInfo.ts";
import { plannedFor } from "./holidayPlans.ts";
import {
  DAY_INVALID,
  EMPLOYEE_ID_INVALID,
  EMPLOYEE_NOT_FOUND,
  PAYDATE_INVALID,
} from "./holidayRefusals.ts";
import { SUMMARY_FIELDS, summaryFor } from "./holidaySummary.ts";

export const employeeInfo = routeHandler<typeof holidayApi.employeeInfo>(
  "holidayController employeeInfo",
  async (req, res) => {
    const { payDate } = req.query;
    const { employeeId } = req.params;
    if (!isDay(payDate)) return refused(400, PAYDATE_INVALID);
    if (!isRecordId(employeeId)) return refused(400, EMPLOYEE_ID_INVALID);
    const company = companyOf(req).toObject();
    const employee = await Employees.findOne({ _id: employeeId, companyId: company._id })
      .select([...INFO_FIELDS, "payrollTypeHistory"])
      .lean<HolidayEmployee & Pick<Employee, "payrollTypeHistory">>();
    if (!employee) return refused(404, EMPLOYEE_NOT_FOUND);

    // Only a payment that is made again is possible before a new pay frequency starts.
    const employees = [atEarlierFrequency(employee, payDate)];
    const [info, planned] = await Promise.all([
      infoFor({ company, employees, payDate, rates: currentRates() }),
      plannedFor({ companyId: company._id, employees, payDate }),
    ]);
    const id = idText(employee._id);
    const facts = info.get(id);
    const data = facts ? { ...facts, planned: planned.get(id) ?? null } : null;
    return res.json({ success: true, data });
  },
);

export const employeeSummary = routeHandler<typeof holidayApi.employeeSummary>(
  "holidayController employeeSummary",
  async (req, res) => {
    const onDay = req.query.onDay || undefined;
    const { employeeId } = req.params;
    if (!isRecordId(employeeId)) return refused(400, EMPLOYEE_ID_INVALID);
    if (onDay !== undefined && !isDay(onDay)) return refused(400, DAY_INVALID);
    const company = companyOf(req).toObject();
    const employee = await Employees.findOne({ _id: employeeId, companyId: company._id })
      .select(SUMMARY_FIELDS)
      .lean();
    if (!employee) return refused(404, EMPLOYEE_NOT_FOUND);
    return res.json({ success: true, data: await summaryFor({ company, employee, onDay }) });
  },
);
