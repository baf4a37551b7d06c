/**
 * Entry of the queue worker: the one process that speaks to HMRC. It keeps nothing in memory that matters: the records
 * say how far each submission is, and every start begins with a look at them.
 */
import { periodNumber } from "@quorvex/rules/calendar/payPeriods";
import { sweepGateFolders } from "../hmrc/govtalk/gateFolder.ts";
import { isLive } from "../hmrc/govtalk/hmrcService.ts";
import { closeDatabase } from "../platform/database.ts";
import { logFor } from "../platform/log.ts";
import { closeQueues } from "../platform/queues.ts";
import { assertReady } from "../platform/secretBox.ts";
import { loadSettings, settings } from "../platform/settings.ts";
import { acceptanceListeners } from "../hmrc/rti/acceptanceListeners.ts";
import { startConsumers } from "../hmrc/rti/consumers.ts";
import { runEpsReconciler, runReconciler } from "../hmrc/rti/reconciler.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../core/taxYears/taxYearRates.ts";
import { openDatabaseNow } from "./openDatabase.ts";
import { runProcess, type Stop } from "./runProcess.ts";

const log = logFor("fps-worker");

/** A calendar that counts wrongly would report pay in the wrong periods. */
function checkCalendar(): void {
  if (periodNumber("2026-10-26", "M1") !== 7) throw new Error("taxCalendar self-check failed");
}

async function reconcileAtStart(): Promise<void> {
  const failed = (what: string) => (error: unknown) => log.error(`${what} hatası:`, error);
  await runReconciler({ cold: true }).catch(failed("cold reconcile"));
  await runEpsReconciler({ cold: true }).catch(failed("EPS cold reconcile"));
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
  // Whoever follows HMRC's acceptances is named here.
  acceptanceListeners.set([]);
  const consumers = startConsumers();
  void reconcileAtStart();
  const timer = setInterval(reconcile, settings().RECONCILE_MS).unref();
  const mode = isLive() ? "live" : "test";
  log.info(`hazır — fps-submit + fps-poll + eps-submit + eps-poll dinleniyor (HMRC: ${mode})`);
  return async (signal) => {
    log.info(`${signal} — kapanıyor (aktif job'lar bekleniyor)...`);
    clearInterval(timer);
    await consumers.close();
    await closeQueues();
    await closeDatabase().catch(() => {});
  };
}

process.on("uncaughtException", (error) => {
  // A damaged process must not go on sending: it is started afresh.
  log.error("uncaughtException:", error);
  process.exit(1);
});
process.on("unhandledRejection", (error) => log.error("unhandledRejection:", error));

await runProcess(async () => {
  const { MONGODB_URI } = loadSettings(process.env, ["MONGODB_URI"]);
  assertReady();
  checkCalendar();
  return start(MONGODB_URI).catch((error: unknown) => {
    log.error("başlatma hatası:", error);
    process.exit(1);
  });
});
