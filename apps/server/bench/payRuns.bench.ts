/** How long the API takes to make a pay run over HTTP, what the time goes to, and how much memory it needs. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import mongoose from "mongoose";
import { Payrolls } from "../src/records/payRuns/payrolls.ts";
import { Employees } from "../src/records/workforce/employees.ts";
import type { ApiProcess } from "../test/apiProcess.ts";
import { typicalEmployee } from "../test/payHistory.ts";
import { payRunWizard, type WizardEntry } from "../test/payRunWizard.ts";
import { signedIn } from "../test/people.ts";
import { EMPLOYER_REFERENCES } from "../test/reportableRuns.ts";
import { atMost, inMs, median, type Report, underMb } from "./report.ts";
import { elapsedMs, withApiProcess } from "./timing.ts";

const SIZES = [100, 1_000] as const;
/** The first runs warm the process up and give everybody a history; the median of the others counts. */
const WARM_UP: readonly Day[] = ["2026-04-30", "2026-05-29", "2026-06-30"];
const MEASURED: readonly Day[] = [
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
  "2026-10-30",
  "2026-11-30",
];
/** "… employees: database 812 ms, calculation 145 ms, FPS check 1630 ms" */
const PHASES = /employees: (.+)$/gmu;

/** Copies of payrolls, with the same schema and indexes. They don't become part of anybody's history. */
const Copies = mongoose.model("PayrollCopy", Payrolls.schema, "payrollcopies");

/** One bulk insert of a run's payrolls. */
interface BulkInserts {
  /** Through the model, which casts and validates each payroll. */
  modelMs: number;
  /** Through the driver alone, as the API stores them. */
  driverMs: number;
}

interface PayRunBench extends BulkInserts {
  ms: number;
  /** In words, as the API has logged it. */
  phases: string;
}

/** Measured right after each run, so that the run and its baseline see the same load on the machine. */
async function bulkInserts({ batchId }: PayrollBatch): Promise<BulkInserts> {
  const payrolls = await Payrolls.collection.find({ multiPayrollId: batchId }).toArray();
  const driverMs = await elapsedMs(() => Copies.collection.insertMany(payrolls));
  await Copies.deleteMany({ multiPayrollId: batchId });
  return { driverMs, modelMs: await elapsedMs(() => Copies.insertMany(payrolls)) };
}

/** The measured runs of a new company of this size. */
async function benchRuns(api: ApiProcess, size: number): Promise<PayRunBench[]> {
  const office = await signedIn("agent");
  const { company } = office;
  await company.set(EMPLOYER_REFERENCES).save();
  const people = Array.from({ length: size }, (_, index) => ({
    ...typicalEmployee(index + 1),
    companyId: company._id,
  }));
  const employees = await Employees.insertMany(people);
  const wizard = payRunWizard(api, office);
  const entries: Record<string, WizardEntry> = Object.fromEntries(
    employees.map(({ id }, index) => [id, { salary: 1_500 + (index % 50) * 100 }]),
  );

  const make = async (payDay: Day): Promise<PayRunBench> => {
    const sent = await wizard.entries(payDay, entries);
    const startedAt = performance.now();
    const answer = await wizard.send(payDay, sent);
    const ms = performance.now() - startedAt;
    const { data } = answer.body as { data?: { batch: PayrollBatch } };
    if (data?.batch.submissionStatus !== "ready") {
      throw new Error(JSON.stringify(data?.batch.fpsValidation ?? answer.body));
    }
    const phases = [...api.printed().matchAll(PHASES)].at(-1)?.[1] ?? "";
    return { ms, phases, ...(await bulkInserts(data.batch)) };
  };
  const runs: PayRunBench[] = [];
  for (const payDay of [...WARM_UP, ...MEASURED]) {
    // Each month goes on from the one before.
    runs.push(await make(payDay));
  }
  return runs.slice(WARM_UP.length);
}

export default function benchPayRuns(report: Report): Promise<void> {
  return withApiProcess(async (api) => {
    const typicalMs: number[] = [];
    let runs: PayRunBench[] = [];
    for (const size of SIZES) {
      runs = await benchRuns(api, size);
      const ms = median(runs.map((run) => run.ms));
      typicalMs.push(ms);
      report(`a pay run of ${size.toLocaleString("en-GB")} employees`, inMs(ms));
      report("of that", runs.find((run) => run.ms === ms)?.phases ?? "");
    }
    // The rest is about the larger runs.
    const reportRatio = (what: string, ratio: number, most: number) =>
      report(what, `${ratio.toFixed(1)} times`, atMost(ratio, most));
    const against = (insert: keyof BulkInserts) => median(runs.map((run) => run.ms / run[insert]));
    report("one bulk insert of its payrolls", inMs(median(runs.map((run) => run.modelMs))));
    reportRatio("the run against that insert", against("modelMs"), 9);
    report(
      "the same insert without Mongoose's validation",
      inMs(median(runs.map((run) => run.driverMs))),
    );
    reportRatio("the run against the unvalidated insert", against("driverMs"), 20);
    const [smallMs = 0, largeMs = 0] = typicalMs;
    reportRatio("the time for ten times the employees", largeMs / smallMs, 12);
    const peakMb = Math.round((api.peakMemory() ?? 0) / 1024 ** 2);
    if (peakMb) report("the API's peak memory", `${peakMb} MB`, underMb(peakMb, 400));
  });
}
