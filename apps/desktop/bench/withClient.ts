/** Starts what a benchmark of the running client needs. */
import { launchBrowser } from "@quorvex/test-kit/browser";
import { type Session, startSystem, type System } from "@quorvex/server/test/wholeSystem/system";
import { closeDatabase, connectDatabase } from "@quorvex/server/platform/database/connection";
import type { Browser } from "playwright-core";
import { serveClient } from "../test/client.ts";
import { type ClientWindow, openWindow } from "../test/window.ts";

export interface RunningClient {
  browser: Browser;
  system: System;
  /** The demonstration account, which every window is signed in to. */
  session: Session;
  /** An English window. Its clock stands on `today`, if that is given; `as` is somebody else's session. */
  open: (today?: string, as?: Session) => Promise<ClientWindow>;
}

/** Runs `measure` with the models connected to the system's database, and stops everything afterwards. */
export async function withClient(measure: (running: RunningClient) => Promise<void>) {
  const [client, browser, system] = await Promise.all([
    serveClient(),
    launchBrowser(),
    startSystem(),
  ]);
  try {
    await connectDatabase(system.databaseUri);
    const session = await system.signIn();
    const storage = { language: "en", "dev.apiUrl": system.apiUrl };
    const open = (today?: string, as = session) =>
      openWindow(browser, { origin: client.origin, session: as, storage, today });
    await measure({ browser, system, session, open });
  } finally {
    await closeDatabase();
    await Promise.all([browser.close(), client.close(), system.stop()]);
  }
}
