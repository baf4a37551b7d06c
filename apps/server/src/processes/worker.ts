/**
 * Entry of the queue worker, the only process that calls HMRC. It holds no important state in memory: the
 * records say how far each submission has got, and the reconcilers read them at every start.
 */
import { warnIfNoMailLeaves } from "../core/mail/transports/systemTransport.ts";
import { periodNumber } from "@quorvex/rules/calendar/payPeriods";
import { idText } from "@quorvex/rules/rti/fieldText";
import { sweepGateFolders } from "../hmrc/govtalk/gateFolder.ts";
import { isLive, warnIfNothingReachesHmrc } from "../hmrc/govtalk/hmrcService.ts";
import { closeDatabase } from "../platform/database/connection.ts";
import { logFor } from "../platform/log.ts";
import { closeQueues, hasWorkers } from "../platform/redis/queues.ts";
import { assertReady } from "../platform/secretBox.ts";
import { loadSettings, settings } from "../platform/settings.ts";
import { renewForms } from "../documents/taxForms/renewForms.ts";
import { acceptanceListeners } from "../hmrc/rti/acceptanceListeners.ts";
import { startConsumers } from "../hmrc/rti/consumers.ts";
import { runEpsReconciler, runReconciler } from "../hmrc/rti/reconciler.ts";
import { fpsSubmitQueue } from "../hmrc/submissionQueues/submissionQueues.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../core/taxYears/taxYearRates.ts";
import { closeEmitter } from "../core/realtime/toRooms.ts";
import { rescanCompanySoon } from "../office/inbox/scanner/scanRuns.ts";
import { resolveRuledOutReversals } from "../transfers/shared/settledNotices.ts";
import { finishWork } from "./finishWork.ts";
import { startOfficeWork } from "./officeWork.ts";
import { openDatabaseNow } from "./openDatabase.ts";
import { runProcess, type Stop } from "./runProcess.ts";
import { close as closePhoneEmitter } from "../core/realtime/mobileEmit.ts";
import { onFpsAccepted } from "../phone/services/publication/publish.ts";

const log = logFor("fps-worker");

/** Shorter than the process manager's time limit for a stop. */
const MAIL_LIMIT_MS = 80_000;

/** Self-check: a wrong tax calendar would report pay in the wrong periods. */
function checkCalendar(): void {
  if (periodNumber("2026-10-26", "M1") !== 7) throw new Error("taxCalendar self-check failed");
}

/** False if it isn't known: then the usual time limits find what a dead process has left. */
async function startsAlone(): Promise<boolean> {
  try {
    return !(await hasWorkers(fpsSubmitQueue()));
  } catch {
    return false;
  }
}

/** `cold` takes every submission under way for one that a dead process has left. */
async function reconcileAtStart(cold: boolean): Promise<void> {
  const failed = (what: string) => (error: unknown) => log.error(`${what} hatası:`, error);
  await runReconciler({ cold }).catch(failed("cold reconcile"));
  await runEpsReconciler({ cold }).catch(failed("EPS cold reconcile"));
}

function reconcile(): void {
  const failed = (tag: string) => (error: unknown) => logFor(tag).error("failed:", error);
  runReconciler({ cold: false }).catch(failed("reconcile"));
  runEpsReconciler({ cold: false }).catch(failed("eps-reconcile"));
}

async function start(databaseUri: string): Promise<Stop> {
  await openDatabaseNow(databaseUri);
  log.info("MongoDB bağlandı");
  await loadTaxYearConfigFromDb();
  followPublishedRates();
  await sweepGateFolders();
  // Register the listeners for HMRC's acceptances here.
  acceptanceListeners.set([
    (_type, { company }) => rescanCompanySoon(idText(company)),
    (type, record) => void (type === "fps" && onFpsAccepted(record)),
    (type, record) => type === "fps" && renewForms(record),
    (_type, { company }) => resolveRuledOutReversals(idText(company)),
  ]);
  // Asked before this process counts, too. Another machine's worker may be sending right now.
  const isAlone = await startsAlone();
  const consumers = startConsumers();
  const officeWork = startOfficeWork();
  void reconcileAtStart(isAlone);
  const timer = setInterval(reconcile, settings().RECONCILE_MS).unref();
  const mode = isLive() ? "live" : "test";
  const queues = "fps-submit + fps-poll + eps-submit + eps-poll dinleniyor";
  log.info(`hazır — ${queues} + reminders + notif-schedule (HMRC: ${mode})`);
  return async (signal) => {
    log.info(`${signal} — kapanıyor (aktif job'lar bekleniyor)...`);
    clearInterval(timer);
    await finishWork(Promise.all([consumers.close(), officeWork.close()]), MAIL_LIMIT_MS);
    await closeEmitter();
    closePhoneEmitter();
    await closeQueues();
    await closeDatabase().catch(() => {});
  };
}

process.on("uncaughtException", (error) => {
  // A process in an unknown state must not keep sending. The process manager restarts it.
  log.error("uncaughtException:", error);
  process.exit(1);
});
process.on("unhandledRejection", (error) => log.error("unhandledRejection:", error));

await runProcess(async () => {
  const { MONGODB_URI } = loadSettings(process.env, ["MONGODB_URI"]);
  assertReady();
  warnIfNoMailLeaves();
  warnIfNothingReachesHmrc();
  checkCalendar();
  return start(MONGODB_URI).catch((error: unknown) => {
    log.error("başlatma hatası:", error);
    process.exit(1);
  });
});
