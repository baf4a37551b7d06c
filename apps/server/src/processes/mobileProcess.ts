/** What the mobile API and its worker share. Both use the database as the restricted user. */
import { warnIfNoMailLeaves } from "../core/mail/transports/systemTransport.ts";
import * as desktopBridge from "../core/realtime/desktopBridge.ts";
import * as mobileEmit from "../core/realtime/mobileEmit.ts";
import { closeEmitter } from "../core/realtime/toRooms.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../core/taxYears/taxYearRates.ts";
import { loadMobileConfig, type MobileConfig } from "../phone/api/config.ts";
import { closeKeyStore, openKeyStore } from "../phone/push/keyStore.ts";
import { closeDatabase, connectInBackground } from "../platform/database/connection.ts";
import { closeQueues } from "../platform/redis/queues.ts";
import { assertReady } from "../platform/secretBox.ts";
import { loadSettings } from "../platform/settings.ts";

export function configureMobileProcess(): MobileConfig {
  const config = loadMobileConfig(process.env);
  // The reverse proxy ends TLS for the phones, also where the main API has a certificate of its own.
  loadSettings({ ...process.env, QV_MOBILE_PROCESS: "1", SSL_KEY_PATH: "" });
  // Without the sealing key the worker would take every push token for dead, and clear it.
  assertReady();
  warnIfNoMailLeaves();
  return config;
}

/**
 * Resolves after the first attempt to reach the database, and keeps trying if that fails. It creates no
 * collection and no index: the restricted user may not, so the seed does.
 */
export function openConnections(
  { mongoUri }: MobileConfig,
  logFailure: (error: unknown) => void,
): Promise<void> {
  openKeyStore();
  followPublishedRates();
  return new Promise((resolve) => {
    connectInBackground(
      mongoUri,
      () => loadTaxYearConfigFromDb().then(resolve),
      (error) => {
        logFailure(error);
        resolve();
      },
    );
  });
}

export async function closeConnections(): Promise<void> {
  desktopBridge.close();
  closeKeyStore();
  mobileEmit.close();
  await Promise.all([closeEmitter(), closeQueues()]);
  await closeDatabase();
}
