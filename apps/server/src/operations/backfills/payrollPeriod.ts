/**
 * `backfill-payroll-period`: adds the period identity to older payrolls, the tax year to older pay runs, and
 * frequency codes to employees. It writes only what is missing, so figures already reported to HMRC stay.
 */
import { toYmd } from "@quorvex/rules/calendar/days";
import { buildPeriodIdentity, FREQS, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { mongo } from "mongoose";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { connect, countWritten, databaseUri, printError, type Script } from "../script.ts";

/**
 * Makes three passes, over payrolls, pay runs and employees, none of which reads what another
 * writes. Each prints its planned change for a record and leaves the write to `countWritten`, so
 * both modes show the same plan. The updates repeat the condition that selected the record, so a
 * value stored in the meantime is kept and an interrupted run can simply be started again. Indexes
 * follow once the data is written, and the list of unsent runs comes last.
 */
interface OldPayroll {
  payment?: { paymentDate?: unknown; payFreq?: unknown };
}

interface OldRun {
  batchId: string;
  submissionStatus?: string;
}

/**
 * A field that holds null does exist, so a pay run with `taxYearStart: null` is not selected.
 */
const ABSENT = { $exists: false };
const NO_PERIOD = { "payment.period.number": ABSENT };
/**
 * JSON shows the stored type in the log: the text "4" keeps its quotes, the number 4 has none, and
 * a missing value appears as null.
 */
const show = (value: unknown): string => JSON.stringify(value ?? null);

async function fillPayrolls(db: mongo.Db, apply: boolean) {
  const payrolls = db.collection<OldPayroll>("payrolls");
  const projection = { "payment.paymentDate": 1, "payment.payFreq": 1 };
  const counts = { filled: 0, skipped: 0 };
  for await (const { _id, payment } of payrolls.find(NO_PERIOD, { projection, batchSize: 500 })) {
    const payDay = toYmd(payment?.paymentDate);
    const frequency = normaliseFreq(payment?.payFreq);
    const stored = `${_id.toHexString()} ${show(payment?.payFreq)}`;
    // A period needs both values. A skipped payroll stays without one, so later runs select and
    // report it again until its data is corrected.
    if (!payDay || !frequency) {
      console.log(`  skip payroll ${stored} ${show(payment?.paymentDate)}`);
      counts.skipped += 1;
      continue;
    }
    const period = buildPeriodIdentity(payDay, frequency, { source: "backfill" });
    const { taxYear, basis, number, start, end } = period;
    console.log(
      `  payroll ${stored} ${payDay} -> ${taxYear} ${basis} ${number} (${start}..${end})`,
    );
    counts.filled += await countWritten(apply, async () => {
      // The pay date first: once the period is written, a later run no longer selects the payroll.
      await payrolls.updateOne(
        { _id, ...NO_PERIOD, "payment.contractualPayDate": { $in: [null, ""] } },
        { $set: { "payment.contractualPayDate": payDay } },
      );
      // Only this result is returned for counting, so a payroll that also got its pay date still
      // counts once.
      return payrolls.updateOne({ _id, ...NO_PERIOD }, { $set: { "payment.period": period } });
    });
  }
  return counts;
}

/**
 * Returns the first usable pay date among the run's payrolls and reads no further, which relies on
 * the payrolls of one run sharing a tax year.
 */
async function payDayOfRun(db: mongo.Db, batchId: string | undefined): Promise<string | null> {
  // A search without an id could match payrolls that don't belong to this run.
  if (!batchId) return null;
  const payrolls = db
    .collection<OldPayroll>("payrolls")
    .find({ multiPayrollId: batchId }, { projection: { "payment.paymentDate": 1 }, batchSize: 10 });
  for await (const { payment } of payrolls) {
    const payDay = toYmd(payment?.paymentDate);
    if (payDay) return payDay;
  }
  return null;
}

async function fillRuns(db: mongo.Db, apply: boolean): Promise<number> {
  const runs = db.collection<OldRun>("payrollbatches");
  const projection = { batchId: 1, submissionStatus: 1 };
  let filled = 0;
  for await (const run of runs.find({ taxYearStart: ABSENT }, { projection })) {
    const payDay = await payDayOfRun(db, run.batchId);
    if (!payDay) {
      console.log(`  skip batch ${run.batchId}: no payroll payday`);
      continue;
    }
    const { label, startYear } = taxYearOf(payDay);
    console.log(`  batch ${run.batchId} (${run.submissionStatus}) -> ${label}`);
    // Both fields go into one update, because the absence of `taxYearStart` alone decides whether
    // a run is selected again.
    const $set = { taxYear: label, taxYearStart: startYear };
    filled += await countWritten(apply, () =>
      runs.updateOne({ _id: run._id, taxYearStart: ABSENT }, { $set }),
    );
  }
  return filled;
}

async function fillFrequencies(db: mongo.Db, apply: boolean): Promise<number> {
  const employees = db.collection<{ payrollType: string }>("employees");
  // Employees without the field are left out: there is no old value to convert.
  const notACode = { payrollType: { $exists: true, $nin: FREQS } };
  let filled = 0;
  for await (const { _id, payrollType } of employees.find(notACode, {
    projection: { payrollType: 1 },
  })) {
    const code = normaliseFreq(payrollType);
    const outcome = code ?? "(unknown, left as is)";
    console.log(`  employee ${_id.toHexString()} ${show(payrollType)} -> ${outcome}`);
    if (!code) continue;
    // Filtering on the old value lets an edit made since the read win over the converted code.
    filled += await countWritten(apply, () =>
      employees.updateOne({ _id, payrollType }, { $set: { payrollType: code } }),
    );
  }
  return filled;
}

/** Their FPS must be rebuilt to pick up the new period identity. */
async function listUnsentRuns(db: mongo.Db): Promise<void> {
  const unsent = await db
    .collection<OldRun>("payrollbatches")
    .find(
      { submissionStatus: { $in: ["draft", "ready"] } },
      { projection: { batchId: 1, submissionStatus: 1 } },
    )
    .map(({ batchId, submissionStatus }) => `${batchId} (${submissionStatus})`)
    .toArray();
  if (unsent.length === 0) return;
  console.log(`Re-check these draft/ready batches after --apply: ${unsent.join(", ")}`);
}

export const backfillPayrollPeriod: Script = {
  async run(args) {
    const apply = args.includes("--apply");
    const db = await connect(databaseUri.fromAnyVariable());
    console.log(
      apply ? "*** APPLY MODE — writing ***" : "--- DRY RUN (no writes; add --apply) ---",
    );
    const { filled, skipped } = await fillPayrolls(db, apply);
    const runs = await fillRuns(db, apply);
    const employees = await fillFrequencies(db, apply);
    if (apply) {
      // Creating an index changes the database too, so a dry run must not reach this.
      await Payrolls.createIndexes();
      console.log("  Payroll indexes ensured");
    }
    const payrolls = `${filled} ${apply ? "updated" : "to update"}, ${skipped} skipped`;
    console.log(`\nPayrolls: ${payrolls} | Batches: ${runs} | Employees: ${employees}`);
    await listUnsentRuns(db);
    return 0;
  },
  onError: printError("ERR", 1),
};
