/**
 * Creates a correction run for each payroll that pays arrears of the closed tax year, to report them for that
 * year.
 */
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import { createClosedYearCorrection } from "../../hmrc/fps/corrections/closedYearCorrection.ts";
import { buildCorrectionFps } from "../../hmrc/fps/corrections/nilRun.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { NewPayroll, RunOfPayrolls } from "./newPayrolls.ts";

interface SourceRun {
  run: RunOfPayrolls;
  company: Company;
  beforeLongStep: () => Promise<void>;
}

async function makeCorrection(
  payroll: NewPayroll,
  arrears: ClosedYearArrears,
  { run, company }: SourceRun,
): Promise<void> {
  const { batch } = await createClosedYearCorrection({
    companyId: run.company,
    sourcePayroll: payroll,
    sourceBatchKey: run.batchId,
    arrears,
    userId: run.createdBy,
  });
  await buildCorrectionFps(batch, company);
  payroll.payment.closedYearArrears = { ...arrears, correctionBatchId: batch.batchId };
  await Payrolls.updateOne(
    { _id: payroll._id },
    { $set: { "payment.closedYearArrears.correctionBatchId": batch.batchId } },
  );
}

/** Sequential: corrections are rare, and validating each one's FPS can take a minute or two. */
export async function makeCorrections(
  payrolls: readonly NewPayroll[],
  source: SourceRun,
): Promise<void> {
  for (const payroll of payrolls) {
    const arrears = payroll.payment.closedYearArrears as ClosedYearArrears | undefined;
    if (!arrears) continue;
    await source.beforeLongStep();
    await makeCorrection(payroll, arrears, source);
  }
}
