/*
 * Puts the app's frame into states that ordinary use seldom shows: a collapsed sidebar with its
 * account menu open, banners, the notification list and the router's error page. A stop names a
 * route, may seed storage or run a `prepare` step, and then acts on the page. Two of the stops
 * share `announceOutage`, which opens a bureau, signs in to it, posts two urgent announcements and
 * returns that session.
 */
import { openBureau } from "@quorvex/demo";
import { announce } from "@quorvex/server/test/announce";
import { PASSWORD } from "../../test/accounts.ts";
import type { Desktop } from "../../test/desktop.ts";
import type { Stop } from "../../test/stop.ts";
import { texts } from "./texts.ts";

/** To an account of its own, so that no other stop shows the strip. */
async function announceOutage({ system }: Desktop) {
  const login = { email: "office@announced.example", password: PASSWORD };
  await openBureau(system.apiUrl, system.mailUrl, login);
  const session = await system.signIn(login);
  const target = { kind: "agent", agentId: String(session.user["_id"]) } as const;
  await announce(system, { target, level: "urgent", title: "Check your bank holiday paydays" });
  await announce(system, {
    target,
    level: "urgent",
    title: "HMRC's gateway is closed until 14:00",
    body: "Submissions wait in the queue and are sent when it opens. You don't need to send them again.",
    link: "/guide",
  });
  return { as: session };
}

export const stops: Stop[] = [
  {
    name: "collapsed",
    route: "/modules",
    storage: { sidebarCollapsed: "true" },
    // Only the start is matched, because the button's hidden label comes first and the avatar
    // follows it.
    act: (app, language) =>
      app.button(new RegExp(`^${texts[language]("sidebar.account")}`)).click(),
  },
  {
    name: "banners",
    route: "/modules",
    prepare: announceOutage,
    act: (app) => app.page.evaluate(() => dispatchEvent(new Event("qv:company-transferring"))),
  },
  {
    name: "announcements",
    route: "/modules",
    prepare: announceOutage,
    act: (app) => app.button(/^(Notifications|Bildirimler)/u).click(),
  },
  {
    name: "error",
    route: "/modules",
    allow: [/Login-|dynamically imported module/u],
    async act({ page }, language) {
      // The block must stand before the hash changes, or the page could load and no error would
      // appear.
      await page.route("**/Login-*.js", (route) => route.abort());
      await page.evaluate(() => (location.hash = "#/login"));
      await page.getByText(texts[language]("routerError.title")).waitFor();
    },
  },
];
