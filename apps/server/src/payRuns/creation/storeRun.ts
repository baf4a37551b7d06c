/**
 * Stores a validated run. It is marked `unfinished` until the last write, so a crash leaves a run that can't
 * be sent and can be discarded completely.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import type { Types } from "mongoose";
import { stop } from "../../hmrc/fps/rebuild/gateCodes.ts";
import {
  type FpsRebuild,
  type NewRunFps,
  rebuildBatchFps,
} from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { deriveSubmissionStatus } from "../../hmrc/fps/rebuild/validation.ts";
import { markApplied } from "../../workforce/hoursImport/apply/usedImports.ts";
import { logFor } from "../../platform/log.ts";
import { startOnce } from "../../platform/startOnce.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { removeRun } from "../revert/removeRun.ts";
import type { CheckedRow } from "./checkRows.ts";
import { makeCorrections } from "./closedYearCorrections.ts";
import { importedDaysOf } from "./importedDays.ts";
import { type NewPayroll, newPayroll } from "./newPayrolls.ts";
import { addPaymentFacts } from "./paymentFacts.ts";
import type { PayRunRequest } from "./payRunRequest.ts";
import type { PhaseTimer } from "./phaseTimer.ts";
import { applyOtherEffects, changeEmployees } from "./runEffects.ts";
import type { NewRun } from "./runRecord.ts";

const log = logFor("pay run");
const TAKEN_BACK = "the run was taken back while it was being made";

export interface RunToStore {
  run: NewRun;
  request: PayRunRequest;
  rows: readonly CheckedRow[];
  company: Company;
  rates: TaxYearRates;
  /** False if the lock is lost. */
  renewLock: () => Promise<boolean>;
  timer: PhaseTimer;
}

type StoredBatch = PayrollBatch & { _id: Types.ObjectId };

export interface StoredRun {
  batch: StoredBatch;
  payrolls: NewPayroll[];
}

type BuiltFps = Pick<FpsRebuild, "fpsJSON"> & { fpsValidation: FpsValidation };

/** If the FPS can't be built, the run is kept as a draft with the error. */
async function buildFps({ run, company, rates }: RunToStore, newRun: NewRunFps): Promise<BuiltFps> {
  try {
    return await rebuildBatchFps(run, company, rates, newRun);
  } catch (error) {
    log.error(`FPS of ${run.batchId} not built:`, error);
    return { fpsJSON: null, fpsValidation: stop("FPS_BUILD_FAILED") };
  }
}

/** The last write: clears `unfinished`. */
async function finish(
  { _id, company, unfinished }: NewRun,
  { fpsJSON, fpsValidation }: BuiltFps,
): Promise<StoredBatch> {
  const submissionStatus = deriveSubmissionStatus(fpsValidation);
  const batch = await PayrollBatches.findOneAndUpdate(
    { _id, company, "unfinished.token": unfinished.token },
    { $set: { fpsJSON, fpsValidation, submissionStatus }, $unset: { unfinished: 1 } },
    // The FPS of a large run is megabytes: not read back.
    { returnDocument: "after", projection: { fpsJSON: 0 } },
  ).lean<StoredBatch>();
  if (!batch) throw new Error(TAKEN_BACK);
  return { ...batch, fpsJSON };
}

/** False if the run was finished, or another request has removed it or is doing so. */
async function isOurs({ _id, unfinished: { token } }: NewRun): Promise<boolean> {
  return (await PayrollBatches.exists({ _id, "unfinished.token": token })) !== null;
}

async function rollBack(run: NewRun): Promise<void> {
  if (await isOurs(run)) await removeRun(run, run.unfinished.token);
}

/**
 * To be called before each step that may take minutes. Throws if the lock had expired and a user has discarded the run: its side
 * effects wouldn't be reverted any more.
 */
async function requireRun({ run, renewLock }: RunToStore): Promise<void> {
  if (!(await renewLock()) && !(await isOurs(run))) throw new Error(TAKEN_BACK);
}

/** Each frequency by its own key: the run of other staff can be made at the same time. */
async function storeHoursWait({ run, request: { hoursWait = {} } }: RunToStore): Promise<void> {
  const told = Object.entries(hoursWait).map(
    ([freq, days]) => [`hoursWait.${freq}`, days] as const,
  );
  if (told.length === 0) return;
  await Companies.updateOne({ _id: run.company }, { $set: Object.fromEntries<number>(told) });
}

async function writeRun(toStore: RunToStore): Promise<StoredRun> {
  const { run, request, rows, company, timer } = toStore;
  const entries = rows.map(({ entry }) => entry);
  const daysOf = await importedDaysOf(run.company, entries);
  await PayrollBatches.create(run);
  // Before the payments: a run that is left half made can be made again as soon as it has them.
  await storeHoursWait(toStore).catch((error: unknown) =>
    log.error("which hours are paid isn't stored with the company:", error),
  );
  const now = new Date();
  const paid = rows.map((row) => ({ row, payroll: newPayroll(run, row, daysOf(row.entry), now) }));
  const payrolls = paid.map(({ payroll }) => payroll);
  await addPaymentFacts(run.company, payrolls, { ...request, entries });
  // Bypasses Mongoose validation: our calculation built these, and validating would block the event loop.
  await Payrolls.collection.insertMany(payrolls, { ignoreUndefined: true });
  await changeEmployees(paid, run);
  const beforeLongStep = () => requireRun(toStore);
  await makeCorrections(payrolls, { run, company, beforeLongStep });
  await beforeLongStep();
  timer.end("database");
  const otherEffects = startOnce(() => applyOtherEffects(paid, run));
  // Usually the other effects are written while the FPS is validated in other processes.
  const built = await buildFps(toStore, { payrolls, onGateStart: otherEffects });
  await otherEffects();
  timer.end("FPS check");
  const batch = await finish(run, built);
  await markApplied(run.company, entries, run._id).catch((error: unknown) =>
    log.error("hours imports not marked as applied:", error),
  );
  timer.end("database");
  log.info(`${run.batchId} made for ${payrolls.length} employees: ${timer.toString()}`);
  return { batch, payrolls };
}

export async function storeRun(toStore: RunToStore): Promise<StoredRun> {
  try {
    return await writeRun(toStore);
  } catch (error) {
    const { run } = toStore;
    await rollBack(run).catch((failure: unknown) =>
      log.error(`${run.batchId} is left unfinished, to be made again or discarded:`, failure),
    );
    throw error;
  }
}
