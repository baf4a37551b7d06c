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
import { atMost, inMs, type Report, underMb } from "./report.ts";
import { elapsedMs, withApiProcess } from "./timing.ts";

const SIZES = [100, 1_000] as const;
/** The first runs warm the process up and give everybody a history; the fastest of the others counts. */
const WARM_UP: readonly Day[] = ["2026-04-30", "2026-05-29", "2026-06-30"];
const MEASURED: readonly Day[] = ["2026-07-31", "2026-08-28", "2026-09-30", "2026-10-30"];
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

async function benchRun(api: ApiProcess, size: number): Promise<PayRunBench> {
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
  const measured = runs.slice(WARM_UP.length);
  const [fastest] = measured.toSorted((a, b) => a.ms - b.ms);
  if (!fastest) throw new Error("nothing was measured");
  const least = (time: keyof BulkInserts) => Math.min(...measured.map((run) => run[time]));
  return { ...fastest, modelMs: least("modelMs"), driverMs: least("driverMs") };
}

export default function benchPayRuns(report: Report): Promise<void> {
  return withApiProcess(async (api) => {
    const runs: PayRunBench[] = [];
    for (const size of SIZES) {
      const run = await benchRun(api, size);
      report(`a pay run of ${size.toLocaleString("en-GB")} employees`, inMs(run.ms));
      report("of that", run.phases);
      runs.push(run);
    }
    const [small, large] = runs;
    if (small && large) {
      const reportRatio = (what: string, baseMs: number, most?: number) => {
        const ratio = large.ms / baseMs;
        report(what, `${ratio.toFixed(1)} times`, most ? atMost(ratio, most) : undefined);
      };
      report("one bulk insert of its payrolls", inMs(large.modelMs));
      reportRatio("the run against that insert", large.modelMs, 7);
      report("the same insert without Mongoose's validation", inMs(large.driverMs));
      reportRatio("the run against the unvalidated insert", large.driverMs);
      reportRatio("the time for ten times the employees", small.ms, 12);
    }
    const peakMb = Math.round((api.peakMemory() ?? 0) / 1024 ** 2);
    if (peakMb) report("the API's peak memory", `${peakMb} MB`, underMb(peakMb, 400));
  });
}
