/** What the company scan reads of a chunk of companies. Payrolls are too many to read: the database groups them. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Paydays } from "@quorvex/rules/calendar/payPeriodDue";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { type Picked, pick } from "../../../platform/database/pick.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import {
  type EpsSubmission,
  EpsSubmissions,
  REPORTED,
} from "../../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { readLastPaydays, readPaidDays } from "../../../workforce/payrollHistory/paydays.ts";
import { companiesWithBenefits } from "./benefitCompanies.ts";

type Id = Types.ObjectId;

/**
 * The three lists drive both the queries and the types below, so a field missing here is missing
 * from the rows as well as from the type.
 */
const RUN_FIELDS = [
  "batchId",
  "company",
  "payDate",
  "submissionStatus",
  "hmrc.respondedAt",
  "fpsJSON.finalSubmission",
  "totalGrossAmount",
  "createdAt",
  "closedYearCorrection.sourceBatchId",
  "closedYearCorrection.taxYear",
] as const;
const EPS_FIELDS = ["company", "taxYearStart", "taxMonth", "content", "resolved"] as const;
const STAFF_FIELDS = [
  "companyId",
  "payrollType",
  "irregularPayment",
  "jobTitle",
  "director.status",
  "director.code",
  "leavingDetails.status",
  "leavingDetails.dateOfLeaving",
  "dateStarted",
] as const;

/**
 * `payDate` is narrowed to a day because the scan compares it with other days as text.
 */
export type ScannedRun = Picked<PayrollBatch, (typeof RUN_FIELDS)[number]> & { payDate: Day };
export type ScannedEps = Picked<EpsSubmission, (typeof EPS_FIELDS)[number]>;
export type ScannedStaff = Picked<Employee, (typeof STAFF_FIELDS)[number]>;

export interface CompanyRecords {
  runs: ScannedRun[];
  /** Only those that HMRC has or is being sent: a draft or a rejected EPS has reported nothing. */
  epss: ScannedEps[];
  staff: ScannedStaff[];
  /**
   * For the tax year before that of `today`.
   */
  hadBenefitsLastYear: boolean;
  paydays: Paydays;
  /** Only if the scheme has ceased, or an EPS declares a period of inactivity. */
  paidOn: Day[];
}

/**
 * Both conditions also match records without the field, so an employee with no status counts as
 * current.
 */
export const CURRENT_EMPLOYEE = { deletedAt: null, status: { $ne: "inactive" } } as const;

/**
 * Keys are text because a Map compares ObjectIds by identity. If an id occurs twice, the later row
 * wins.
 */
export function byId<Row extends { _id: Id }>(rows: readonly Row[]): Map<string, Row> {
  return new Map(rows.map((row) => [String(row._id), row]));
}

/** Covers the tax year of `today` and the one before. Returns the lookup of one company's records. */
export async function readCompanyRecords(
  companyIds: Id[],
  today: Day,
): Promise<(companyId: Id) => CompanyRecords> {
  // For a `today` of 2026-06-10 this is 2026, and the runs are read from 2025-04-06 on.
  const year = taxYearStartOf(today);
  const company = { $in: companyIds };
  const since = { $gte: taxYearFromStart(year - 1).start };
  // These reads don't depend on each other and run together. The paid days can't join them, since
  // their companies come out of the EPSs and the ceased schemes.
  const [runs, epss, staff, withBenefits, paydays, ceased] = await Promise.all([
    pick(PayrollBatches, RUN_FIELDS)
      .find({ company, payDate: since })
      // Otherwise the database may read the runs of all years.
      .sort({ company: 1, payDate: -1 })
      .allowDiskUse(true)
      .lean<ScannedRun[]>(),
    pick(EpsSubmissions, EPS_FIELDS).find({
      company,
      taxYearStart: { $in: [year - 1, year] },
      submissionStatus: { $in: REPORTED },
    }),
    pick(Employees, STAFF_FIELDS).find({ companyId: company, ...CURRENT_EMPLOYEE }),
    companiesWithBenefits(companyIds, year - 1),
    readLastPaydays(companyIds, today),
    Companies.distinct("_id", { _id: company, "schemeCeased.status": true }),
  ]);
  // Gives one entry for each EPS with inactivity, so a company can occur more than once, or also
  // be among the ceased.
  const resting = epss.flatMap((eps) => (eps.resolved?.inactivity ? eps.company : []));
  const paidOn = await readPaidDays([...ceased, ...resting], since.$gte);

  // The rows are grouped once for the whole chunk, so looking up a company doesn't go through all
  // of them again.
  const runsBy = groupBy(runs, (run) => idText(run.company));
  const epssBy = groupBy(epss, (eps) => String(eps.company));
  const staffBy = groupBy(staff, (employee) => idText(employee.companyId));
  // A company with no rows gets empty values, not undefined. An empty `paidOn` doesn't prove that
  // nobody was paid: it is also what a company gets that has neither ceased nor declared
  // inactivity.
  return (companyId) => {
    const id = String(companyId);
    return {
      runs: runsBy.get(id) ?? [],
      epss: epssBy.get(id) ?? [],
      staff: staffBy.get(id) ?? [],
      hadBenefitsLastYear: withBenefits.has(id),
      paydays: paydays.get(id) ?? {},
      paidOn: paidOn.get(id) ?? [],
    };
  };
}
