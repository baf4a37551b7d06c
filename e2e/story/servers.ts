/** Every server process on one empty database, and all that they log. */
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { runAdminSeed, startAdminProcess } from "@quorvex/server/test/adminProcess";
import { freePort } from "@quorvex/server/test/redis";
import { TRANSFER_SETTINGS } from "@quorvex/server/test/transfers";
import { servePanel } from "../../apps/admin-panel/test/client.ts";
import { servePhone } from "../../apps/phone/test/webServer.ts";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { startSystemWithSite } from "@quorvex/server/test/wholeSystem/systemWithSite";
import { OCTOBER } from "./cast.ts";

/**
 * Starts the phone's web server, the panel, the main system, the mobile API and the admin API,
 * wired to each other by address. Stop functions go into `cleanups` along the way, so the caller
 * can stop the earlier parts even when a later start throws. The result can move the main and
 * mobile processes to a later day, and keeps their logs across that restart.
 */
export type Cleanups = (() => unknown)[];

export async function startServers(phoneBuild: string, cleanups: Cleanups) {
  // The two front ends need these addresses before the APIs behind them exist, so the ports are
  // chosen first. The mobile port stays the same after `moveTo`, as the served phone app keeps
  // calling it.
  const [mobilePort, adminPort] = await Promise.all([freePort(), freePort()]);
  const phoneWeb = await servePhone(phoneBuild, { mobileApiUrl: `http://127.0.0.1:${mobilePort}` });
  cleanups.push(phoneWeb.close);
  const panel = await servePanel(`http://127.0.0.1:${adminPort}${ADMIN_API_PREFIX}`);
  cleanups.push(() => panel.close());
  const system = await startSystemWithSite({
    data: "empty",
    today: OCTOBER.today,
    settings: { ...TRANSFER_SETTINGS, MOBILE_LINK_BASE: `${phoneWeb.url}/app` },
  });
  cleanups.push(() => system.stop());

  const startMobile = () =>
    startPhoneServers(system, { people: "none", settings: { MOBILE_PORT: String(mobilePort) } });
  let mobile = await startMobile();
  // Reads `mobile` when it runs, so after `moveTo` it stops the new processes and not the first
  // ones.
  cleanups.push(() => mobile.stop());

  const adminSettings = {
    ...system.settings(),
    PORT: String(adminPort),
    ADMIN_FRONTEND_ORIGIN: panel.origin,
    MAIN_API_INTERNAL_URL: system.apiUrl,
    RATE_LIMIT_MAX: "1000000",
  };
  const [adminSeed, adminApi] = await Promise.all([
    runAdminSeed(adminSettings),
    startAdminProcess(adminSettings),
  ]);
  cleanups.push(() => adminApi.stop());
  // Checked after the cleanup is added, so a failed seed doesn't leave the admin API running.
  if (adminSeed.exitCode !== 0) throw new Error(`the admin seed failed: ${adminSeed.printed}`);

  const beforeRestart = { main: "", mobile: "" };
  return {
    system,
    phoneOrigin: phoneWeb.url,
    panelOrigin: panel.origin,

    /** Restarts the main and the mobile API and their workers on a later day. */
    async moveTo(day: string): Promise<void> {
      await Promise.all([mobile.stop(), system.stopProcesses()]);
      // Logs are taken once the processes have stopped, to include their last lines, and before
      // new processes take their place.
      beforeRestart.main += system.logs();
      beforeRestart.mobile += mobile.logs();
      await system.restart(day);
      mobile = await startMobile();
    },

    serverLogs: () => ({
      "main API and worker": beforeRestart.main + system.logs(),
      "mobile API and worker": beforeRestart.mobile + mobile.logs(),
      "admin API and seed": adminSeed.printed + adminApi.printed(),
      "document site": system.site.logs(),
    }),
  };
}
