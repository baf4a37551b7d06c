/** How long the API takes to make a pay run over HTTP, what the time goes to, and how much memory it needs. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { Employees } from "../src/records/workforce/employees.ts";
import type { ApiProcess } from "../test/apiProcess.ts";
import { payRunWizard, type WizardEntry } from "../test/payRunWizard.ts";
import { signedIn } from "../test/people.ts";
import { EMPLOYER_REFERENCES, employeeFields } from "../test/reportableRuns.ts";
import { inMs, type Report, withApiProcess } from "./timing.ts";

const SIZES = [100, 1_000] as const;
/** The first runs warm the process up and give everybody a history; the fastest of the others counts. */
const WARM_UP: readonly Day[] = ["2026-04-30", "2026-05-29", "2026-06-30"];
const MEASURED: readonly Day[] = ["2026-07-31", "2026-08-28", "2026-09-30", "2026-10-30"];
/** "… employees: database 812 ms, calculation 145 ms, FPS check 1630 ms" */
const PHASES = /employees: (.+)$/gmu;

interface PayRunBench {
  ms: number;
  /** In words, as the API has logged it. */
  phases: string;
}

/** Half of them save for a pension, and a third repay a student loan. */
function somebody(number: number): Partial<Employee> {
  return {
    ...employeeFields(number),
    hoursBand: "D",
    ...(number % 2 === 0 && {
      workplacePension: "opt-in",
      pensionReliefMethod: "net_pay",
      employeeRate: 5,
      employerRate: 3,
    }),
    ...(number % 3 === 0 && { studentLoan: "yes", studentLoanPlan: "02" }),
  };
}

async function benchRun(api: ApiProcess, size: number): Promise<PayRunBench> {
  const office = await signedIn("agent");
  const { company } = office;
  await company.set(EMPLOYER_REFERENCES).save();
  const people = Array.from({ length: size }, (_, index) => ({
    ...somebody(index + 1),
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
    return { ms, phases };
  };
  const runs: PayRunBench[] = [];
  for (const payDay of [...WARM_UP, ...MEASURED]) {
    // Each month goes on from the one before.
    // eslint-disable-next-line no-await-in-loop
    runs.push(await make(payDay));
  }
  const [fastest] = runs.slice(WARM_UP.length).toSorted((a, b) => a.ms - b.ms);
  if (!fastest) throw new Error("nothing was measured");
  return fastest;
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
      report("the time for ten times the employees", `${(large.ms / small.ms).toFixed(1)} times`);
    }
    const peak = api.peakMemory();
    if (peak) report("the API's peak memory", `${Math.round(peak / 1024 ** 2)} MB`);
  });
}
