/** What the company scan reads of a chunk of companies. Payrolls are too many to read: the database groups them. */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Paydays } from "@quorvex/rules/calendar/payPeriodDue";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import {
  type EpsSubmission,
  EpsSubmissions,
  REPORTED,
} from "../../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { readLastPaydays } from "../../../workforce/payrollHistory/paydays.ts";
import { companiesWithBenefits } from "./benefitCompanies.ts";

type Id = Types.ObjectId;

export interface ScannedRun extends Pick<
  PayrollBatch,
  "batchId" | "submissionStatus" | "totalGrossAmount" | "closedYearCorrection"
> {
  _id: Id;
  company: Id;
  payDate: Day;
  hmrc?: { respondedAt?: Date | null };
  fpsJSON?: Pick<FpsJson, "finalSubmission"> | null;
}

export type ScannedEps = Pick<
  EpsSubmission,
  "company" | "taxYearStart" | "taxMonth" | "content" | "resolved"
>;

export interface ScannedStaff extends Pick<
  Employee,
  "payrollType" | "leavingDetails" | "dateStarted"
> {
  _id: Id;
  companyId: Id;
}

export interface CompanyRecords {
  runs: ScannedRun[];
  /** Only those that HMRC has or is being sent: a draft or a rejected EPS has reported nothing. */
  epss: ScannedEps[];
  staff: ScannedStaff[];
  hadBenefitsLastYear: boolean;
  paydays: Paydays;
}

export const CURRENT_EMPLOYEE = { deletedAt: null, status: { $ne: "inactive" } } as const;

export function byId<Row extends { _id: Id }>(rows: readonly Row[]): Map<string, Row> {
  return new Map(rows.map((row) => [String(row._id), row]));
}

/** Covers the tax year of `today` and the one before. Returns the lookup of one company's records. */
export async function readCompanyRecords(
  companyIds: Id[],
  today: Day,
): Promise<(companyId: Id) => CompanyRecords> {
  const year = taxYearStartOf(today);
  const company = { $in: companyIds };
  const since = { $gte: taxYearFromStart(year - 1).start };
  const [runs, epss, staff, withBenefits, paydays] = await Promise.all([
    PayrollBatches.find({ company, payDate: since })
      .select("batchId company payDate submissionStatus hmrc.respondedAt fpsJSON.finalSubmission")
      .select("totalGrossAmount closedYearCorrection.sourceBatchId closedYearCorrection.taxYear")
      // Otherwise the database may read the runs of all years.
      .sort({ company: 1, payDate: -1 })
      .allowDiskUse(true)
      .lean<ScannedRun[]>(),
    EpsSubmissions.find({
      company,
      taxYearStart: { $in: [year - 1, year] },
      submissionStatus: { $in: REPORTED },
    })
      .select("company taxYearStart taxMonth content resolved")
      .lean<ScannedEps[]>(),
    Employees.find({ companyId: company, ...CURRENT_EMPLOYEE })
      .select("companyId payrollType leavingDetails.status dateStarted")
      .lean<ScannedStaff[]>(),
    companiesWithBenefits(companyIds, year - 1),
    readLastPaydays(companyIds, today),
  ]);

  const runsBy = groupBy(runs, (run) => String(run.company));
  const epssBy = groupBy(epss, (eps) => String(eps.company));
  const staffBy = groupBy(staff, (employee) => String(employee.companyId));
  return (companyId) => {
    const id = String(companyId);
    return {
      runs: runsBy.get(id) ?? [],
      epss: epssBy.get(id) ?? [],
      staff: staffBy.get(id) ?? [],
      hadBenefitsLastYear: withBenefits.has(id),
      paydays: paydays.get(id) ?? {},
    };
  };
}
