/** What a browser test of the desktop starts with: `const desktop = setUpDesktop()` at the top of the file. */
import type { Login } from "@quorvex/demo";
import { launchBrowser } from "@quorvex/test-kit/browser";
import {
  type Session,
  startSystem,
  type SystemOptions,
} from "@quorvex/server/test/wholeSystem/system";
import { startSystemWithSite } from "@quorvex/server/test/wholeSystem/systemWithSite";
import { TestPages } from "@quorvex/test-kit/testPages";
import { afterEach, beforeAll, expect } from "vitest";
import { accountsOf, type Role } from "./accounts.ts";
import { serveClient } from "./client.ts";
import { type ClientWindow, openWindow, type WindowSetup } from "./window.ts";

export const SMALLEST_WINDOW = { width: 800, height: 600 };
const START_TIMEOUT_MS = 600_000;

export interface OpenOptions extends Omit<WindowSetup, "origin" | "session" | "storage" | "today"> {
  /** Who is signed in; the owner by default. */
  as?: Role | Session | "visitor";
  language?: "en" | "tr";
  theme?: "light" | "dark";
  /** The page's day; the server's by default. "real" leaves the clock alone, for tests of instants. */
  today?: string;
  /** More local storage, as stored text. */
  storage?: Record<string, string>;
  /** Console errors and failed requests that are part of the test, such as `/409 POST/`. */
  allow?: RegExp[];
}

interface DesktopOptions extends SystemOptions {
  /** Also starts the document site, which P45 and P60 PDFs and shared links need. */
  site?: boolean;
}

async function start({ site, ...options }: DesktopOptions) {
  const startServers = site ? startSystemWithSite : startSystem;
  const starting = [serveClient(), launchBrowser(), startServers(options)] as const;
  const stop = () =>
    Promise.allSettled([
      starting[1].then((browser) => browser.close()),
      starting[0].then((client) => client.close()),
      starting[2].then((system) => system.stop()),
    ]);
  try {
    const [client, browser, system] = await Promise.all(starting);
    return { client, browser, system, accounts: accountsOf(system), stop };
  } catch (error) {
    await stop();
    throw error;
  }
}

export type Desktop = ReturnType<typeof setUpDesktop>;

/**
 * Starts one system for the test file. After each test its windows are closed, and the test fails on
 * a console error or a failed request that it didn't allow. A failed test leaves a screenshot.
 */
export function setUpDesktop(options: DesktopOptions = {}) {
  let running: Awaited<ReturnType<typeof start>>;
  const windows = new TestPages<ClientWindow>("desktop", { mostKept: 3 });

  beforeAll(async () => {
    running = await start(options);
    return running.stop;
  }, START_TIMEOUT_MS);

  afterEach(async ({ task }) => {
    expect(await windows.endTest(task)).toEqual([]);
  });

  async function openNew(path: string, openOptions: OpenOptions = {}): Promise<ClientWindow> {
    const { client, browser, system, accounts } = running;
    const { as = "owner", language = "en", theme = "light", allow = [], ...rest } = openOptions;
    const { today = system.today() } = rest;
    const role = as === "visitor" ? null : as;
    const window = await openWindow(browser, {
      ...rest,
      origin: client.origin,
      session: typeof role === "string" ? await accounts.sessionOf(role) : role,
      today: today === "real" ? undefined : today,
      storage: { language, theme, "dev.apiUrl": system.apiUrl, ...rest.storage },
    });
    windows.add(window);
    for (const pattern of allow) window.allowProblem(pattern);
    await window.goto(path);
    return window;
  }

  return {
    get system() {
      return running.system;
    },
    /** A signed-in person; `.api` calls the server as that person. */
    session: (role: Role = "owner") => running.accounts.sessionOf(role),
    demo: () => running.accounts.demo(),
    addMember: (...member: Parameters<typeof running.accounts.addMember>) =>
      running.accounts.addMember(...member),
    activate: (login: Login) => running.accounts.activate(login),

    /** Switches a person's modules on: "note", "task", "document", "calendar", "files". */
    async switchOn(keys: string[], role: Role = "owner"): Promise<void> {
      const { api } = await running.accounts.sessionOf(role);
      const { data } = await api.call<{ data: { _id: string; key: string }[] }>("GET", "/modules");
      const preferences = data
        .filter(({ key }) => keys.includes(key))
        .map(({ _id }) => ({ moduleId: _id, isActive: true }));
      await api.call("PUT", "/users/me/modules", { preferences });
    },

    /** Opens a new window on a page, in English, and waits until it has loaded. */
    open: openNew,

    /** As `open`, but goes on in the window that the last visit of the same person left open, which is quicker. */
    async visit(path: string, visitOptions: OpenOptions): Promise<ClientWindow> {
      const { as = "owner", language, theme, today, storage, allow } = visitOptions;
      const open = () => openNew(path, visitOptions);
      if (allow) return open();
      const person = typeof as === "string" ? as : as.token;
      const key = JSON.stringify([person, { language, theme, today, storage }]);
      return windows.visit(key, { open, goOn: (window) => window.goOn(path) });
    },
  };
}
