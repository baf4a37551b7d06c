/** What a browser test of the panel starts with: `const panel = setUpPanel()` at the top of the file. */
import { ADMIN_API_PREFIX, type AdminRole } from "@quorvex/contracts/api/admin/shared";
import { launchBrowser, openPage, type PageOptions } from "@quorvex/test-kit/browser";
import { startSystem, type SystemOptions } from "@quorvex/server/test/wholeSystem/system";
import { TestPages } from "@quorvex/test-kit/testPages";
import {
  newClientAddress,
  runAdminSeed,
  startAdminProcess,
} from "@quorvex/server/test/adminProcess";
import { freePort } from "@quorvex/server/test/redis";
import { TRANSFER_SETTINGS } from "@quorvex/server/test/transfers";
import { afterAll, afterEach, beforeAll, expect } from "vitest";
import { adminsOf, type Login } from "./admins.ts";
import { servePanel } from "./client.ts";
import { type Tab, tabOf } from "./tab.ts";

export interface OpenOptions extends Pick<PageOptions, "viewport" | "timezoneId"> {
  /** Who is signed in; the super admin by default. */
  as?: AdminRole | Login | "visitor";
  theme?: "light" | "dark";
  /** Console errors and failed requests that are part of the test, such as `/409 POST/`. */
  allow?: RegExp[];
}

export interface PanelOptions extends SystemOptions {
  /** Environment variables for the admin API alone. */
  adminSettings?: Record<string, string>;
}

type Cleanups = (() => Promise<unknown>)[];

async function start({ adminSettings, ...options }: PanelOptions, cleanups: Cleanups) {
  const port = await freePort();
  const apiUrl = `http://127.0.0.1:${port}${ADMIN_API_PREFIX}`;
  const starting = [
    servePanel(apiUrl),
    launchBrowser(),
    startSystem({ ...options, settings: { ...TRANSFER_SETTINGS, ...options.settings } }),
  ] as const;
  cleanups.push(
    async () => (await starting[0]).close(),
    async () => (await starting[1]).close(),
    async () => (await starting[2]).stop(),
  );
  const [client, browser, system] = await Promise.all(starting);

  const settings = {
    ...system.settings(),
    PORT: String(port),
    ADMIN_FRONTEND_ORIGIN: client.origin,
    MAIN_API_INTERNAL_URL: system.apiUrl,
    RATE_LIMIT_MAX: "1000000",
    ...adminSettings,
  };
  const [seed, adminApi] = await Promise.all([runAdminSeed(settings), startAdminProcess(settings)]);
  cleanups.push(() => adminApi.stop());
  if (seed.exitCode !== 0) throw new Error(`the admin seed failed: ${seed.printed}`);
  return { client, browser, system, adminApi, admins: adminsOf(apiUrl) };
}

export type Panel = ReturnType<typeof setUpPanel>;

/**
 * Starts the whole system, the admin API and the panel for the test file. A test fails on a console
 * error or a failed request that it didn't allow. A failed test leaves a screenshot.
 */
export function setUpPanel(options: PanelOptions = {}) {
  let running: Awaited<ReturnType<typeof start>>;
  const cleanups: Cleanups = [];
  const tabs = new TestPages<Tab>("admin-panel");

  beforeAll(async () => {
    running = await start(options, cleanups);
  });
  afterAll(() => Promise.allSettled(cleanups.map((cleanUp) => cleanUp())));

  afterEach(async ({ task }) => {
    expect(await tabs.endTest(task)).toEqual([]);
  });

  async function openNew(path: string, openOptions: OpenOptions = {}): Promise<Tab> {
    const { client, browser, adminApi, admins } = running;
    const { as = "super_admin", theme = "light", allow = [], ...rest } = openOptions;
    const tab = tabOf(await openPage(browser, { ...rest, colorScheme: theme }), client.origin);
    tabs.add(tab);
    for (const pattern of allow) tab.allowProblem(pattern);
    if (as === "visitor") {
      tab.allowProblem(/401 POST .*\/auth\/refresh/u);
    } else {
      // This request shares the page's cookies.
      await tab.page.request.post(`${adminApi.url}/auth/login`, {
        data: typeof as === "string" ? await admins.loginOf(as) : as,
        headers: newClientAddress(),
        failOnStatusCode: true,
      });
    }
    await tab.goto(path);
    return tab;
  }

  return {
    /** The main API, the worker, Redis and the stand-ins. */
    get system() {
      return running.system;
    },
    get adminApi() {
      return running.adminApi;
    },
    /** `call(method, path, body?, role?)` prepares data through the admin API. */
    get admins() {
      return running.admins;
    },

    /** Opens a page in a browser of its own, and waits until it has loaded. */
    open: openNew,

    /**
     * As `open`, but goes on in the tab that the last visit of the same person left open, which is quicker.
     * With `stays`, that tab shows the page already, and only the theme changes. `reload` is for data that the
     * panel can't know of yet.
     */
    async visit(
      path: string,
      {
        stays,
        reload,
        ...visitOptions
      }: Pick<OpenOptions, "as" | "theme" | "allow"> & { stays: boolean; reload: boolean },
    ): Promise<Tab> {
      const open = () => openNew(path, visitOptions);
      if (visitOptions.allow) return open();
      return tabs.visit(JSON.stringify({ as: visitOptions.as }), {
        open,
        async goOn(tab) {
          await tab.page.emulateMedia({ colorScheme: visitOptions.theme });
          if (!stays) await tab.goOn(path, { reload });
        },
      });
    },
  };
}
