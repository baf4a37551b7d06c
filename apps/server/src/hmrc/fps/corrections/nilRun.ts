/** A pay run with one payroll that pays nothing. It exists only to send an FPS. */
import { randomInt } from "node:crypto";
import type { RecordId } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { logFor } from "../../../platform/log.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { rebuildBatchFps } from "../rebuild/rebuildBatchFps.ts";
import type { FpsRun } from "../rebuild/runFacts.ts";
import { storeRebuild } from "../rebuild/storeRebuild.ts";
import type { NewPayroll } from "./correctionPayroll.ts";

const log = logFor("fps");
const KEY_LETTERS = "0123456789abcdefghijklmnopqrstuvwxyz";

function newKey(prefix: string): string {
  const random = Array.from({ length: 6 }, () => KEY_LETTERS[randomInt(KEY_LETTERS.length)]);
  return `${prefix}_${Date.now()}_${random.join("")}`;
}

export interface NilRun extends Pick<PayrollBatch, "createdBy" | "notes" | "closedYearCorrection"> {
  companyId: RecordId;
  keyPrefix: string;
  payDate: Day;
}

export interface RunLinks {
  batchKey: string;
  batchObjectId: RecordId;
}

/** Stores the run and its payroll, or neither. */
export async function createNilRun(run: NilRun, payrollOf: (links: RunLinks) => NewPayroll) {
  const { companyId: company, keyPrefix, payDate, ...fields } = run;
  const { label, startYear } = taxYearOf(payDate);
  const batch = await PayrollBatches.create({
    ...fields,
    company,
    batchId: newKey(keyPrefix),
    payDate,
    month: Number(payDate.slice(5, 7)),
    year: Number(payDate.slice(0, 4)),
    taxYear: label,
    taxYearStart: startYear,
    totalEmployees: 1,
    status: "processing",
    multi: false,
  });
  try {
    const links = { batchKey: batch.batchId, batchObjectId: batch._id };
    return { batch, payroll: await Payrolls.create(payrollOf(links)) };
  } catch (error) {
    await PayrollBatches.deleteOne({ _id: batch._id }).catch((failure: unknown) =>
      log.error(`run ${batch.batchId} stays without its payroll:`, failure),
    );
    throw error;
  }
}

type UncheckedRun = FpsRun & Pick<PayrollBatch, "submissionStatus" | "hmrc">;

/** Builds and stores a new run's FPS. Returns the updated run. */
export async function buildCorrectionFps<Run extends UncheckedRun>(run: Run, company?: Company) {
  const built = await rebuildBatchFps(run, company);
  return (await storeRebuild(run, built)) ?? run;
}
