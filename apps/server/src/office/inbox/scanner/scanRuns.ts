/**
 * When the scans run: hourly, and soon after a pay run was made or accepted. Both take the same lock, so that a scan
 * which read its data before an acceptance can't reopen items after it.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../../platform/clock.ts";
import { isSkipped, type Skipped, tryRedis, withLock } from "../../../platform/redis/lock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { forgetRecovery } from "./recoveryDue.ts";
import { log, type ScanResult } from "./ruleScan.ts";
import { scanCompanies } from "./scanCompanies.ts";
import { scanEmployees } from "./scanEmployees.ts";

const LOCK = "companies";
const HOURLY_LOCK_MS = 50 * 60_000;
const RESCAN_LOCK_MS = 5 * 60_000;
const RESCAN_DELAY_MS = 1_500;
const RESCAN_RETRY_MS = 60_000;
const RESCAN_RETRIES = 5;
const EMPLOYEE_DAY_KEY = "notif:employees:day";
const EMPLOYEE_DAY_TTL_S = 3 * 86_400;

/** The fallback while Redis is down. */
let lastEmployeeDay: Day | undefined;
/** On a payday many acceptances come within seconds; one rescan takes all their companies. */
const waiting = new Set<string>();
let rescanTimer: NodeJS.Timeout | undefined;
let runningRescan: Promise<void> | undefined;

async function logged(name: string, scan: Promise<ScanResult>): Promise<ScanResult | null> {
  try {
    const result = await scan;
    const { raised, resolved, failed } = result;
    if (raised + resolved + failed > 0) log.info(`${name} ${JSON.stringify(result)}`);
    return result;
  } catch (error) {
    log.error(name, error);
    return null;
  }
}

/** Repeats every hour until a run has no failed company. */
async function scanEmployeesOnce(today: Day): Promise<void> {
  const doneOn = (await tryRedis((redis) => redis.get(EMPLOYEE_DAY_KEY))) || lastEmployeeDay;
  if (doneOn === today) return;
  const result = await logged("employees", scanEmployees({ today }));
  if (result?.failed !== 0) return;
  lastEmployeeDay = today;
  await tryRedis((redis) => redis.set(EMPLOYEE_DAY_KEY, today, "EX", EMPLOYEE_DAY_TTL_S));
}

/** Returns the company scan's result, which is null when that scan failed. */
export async function runHourly(): Promise<ScanResult | Skipped | null> {
  // A short rescan must not cost every other company its hourly scan.
  await runningRescan;
  return withLock(LOCK, HOURLY_LOCK_MS, async () => {
    const today = clock.today();
    const result = await logged("companies", scanCompanies({ today }));
    await scanEmployeesOnce(today);
    return result;
  });
}

function scanWaiting(): Promise<ScanResult | null> {
  const only = [...waiting];
  waiting.clear();
  only.forEach(forgetRecovery);
  return logged("rescan", scanCompanies({ only }));
}

async function rescan(attempt: number): Promise<void> {
  const wasBusy = isSkipped(await withLock(LOCK, RESCAN_LOCK_MS, scanWaiting));
  rescanTimer = undefined;
  // After the last retry the companies stay waiting; the hourly scan covers them too.
  if (wasBusy && attempt < RESCAN_RETRIES) scheduleRescan(RESCAN_RETRY_MS, attempt + 1);
  else if (!wasBusy && waiting.size > 0) scheduleRescan(RESCAN_DELAY_MS, 0);
}

function scheduleRescan(delayMs: number, attempt: number): void {
  rescanTimer ??= setTimeout(() => {
    runningRescan = rescan(attempt);
  }, delayMs).unref();
}

/** For the worker, after HMRC has accepted a company's FPS or EPS. Returns at once. */
export function rescanCompanySoon(companyId: AnyId): void {
  forgetRecovery(companyId);
  waiting.add(String(companyId));
  scheduleRescan(RESCAN_DELAY_MS, 0);
}

const RUN_CHANGED_MS = 10 * 60_000;

/** A run that was made and not sent, or discarded, leaves something to do on the same evening: it doesn't wait for the hourly scan. */
export async function rescanChangedRuns(): Promise<void> {
  const lately = { $gte: new Date(Date.now() - RUN_CHANGED_MS) };
  const [unsent, discarded] = await Promise.all([
    PayrollBatches.distinct("company", {
      submissionStatus: { $in: ["draft", "ready"] },
      updatedAt: lately,
    }),
    Logs.distinct("companyId", {
      category: "Payroll",
      action: "payroll.batch.discarded",
      createdAt: lately,
    }),
  ]);
  const companyIds = [...unsent, ...discarded];
  if (companyIds.length === 0) return;
  for (const id of companyIds) waiting.add(idText(id));
  await withLock(LOCK, RESCAN_LOCK_MS, scanWaiting);
}

/** For a worker that stops: a rescan under way ends and releases its lock, and no other starts. */
export async function stopRescans(): Promise<void> {
  await runningRescan;
  clearTimeout(rescanTimer);
  rescanTimer = undefined;
}
