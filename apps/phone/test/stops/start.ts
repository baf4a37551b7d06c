/*
 * Lists the screens around starting, locking and setting up the app. Some can't be reached by
 * address alone, so their acts change what the device has stored or type a wrong PIN.
 */
import { button, field, PIN, pressKeys, shown } from "../app.ts";
import type { Stop } from "../stop.ts";

export const stops: Stop[] = [
  {
    name: "splash",
    route: "index",
    path: "/login",
    comesLast: true,
    // The script makes the read of one key wait forever and leaves the other keys alone. It stays
    // with the page for every later load, so with comesLast no other stop has to go on in that
    // page.
    act: async ({ page, t, app }) => {
      // The splash stays until the device has told whether somebody is signed in.
      await page.addInitScript(`
        const read = Storage.prototype.getItem;
        Storage.prototype.getItem = function (key) {
          return key === "qv.signedIn" ? new Promise(() => {}) : read.call(this, key);
        };
      `);
      // An added script takes effect only at the next load, so the app is opened again.
      await page.goto(app.url);
      await page.getByRole("heading", { name: t("auth.brand") }).waitFor();
    },
  },
  { name: "look picker", route: "appearance-setup" },
  { name: "appearance", route: "(app)/profile/appearance", as: "employee" },
  { name: "update required", route: "(auth)/update-required" },
  {
    name: "lock",
    route: "lock",
    as: "employee",
    isLocked: true,
    // One wrong PIN leaves four tries, and the message must say so.
    act: async ({ page, t }) => {
      await pressKeys(page, "000000");
      await shown(page, t("auth.wrongPin", { left: 4 })).waitFor();
    },
  },
  {
    name: "first PIN",
    route: "setup-lock",
    as: "employee",
    isLocked: true,
    path: "/lock",
    // Without the stored hash, the reload leads from the lock to choosing a PIN. The second entry
    // differs from the first on purpose.
    act: async ({ page, t }) => {
      await page.evaluate(() => localStorage.removeItem("qv.pinHash"));
      await page.reload();
      await field(page, t("auth.newPin")).fill(PIN);
      await field(page, t("auth.repeatPin")).fill("000000");
    },
  },
  { name: "change PIN", route: "setup-lock", as: "employee" },
  { name: "choose start", route: "(app)/choose-start", as: "owner" },
  { name: "companies", route: "(app)/companies", as: "employee" },
  { name: "notifications", route: "(app)/notifications", as: "employee" },
  { name: "authenticator, explained", route: "(app)/employer/totp-setup", as: "owner" },
  {
    name: "authenticator, key",
    route: "(app)/employer/totp-setup",
    as: "owner",
    act: ({ page, t }) => button(page, t("auth.continue")).click(),
  },
];
