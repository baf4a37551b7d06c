/*
 * Lists the tour's stops of the profile and its subpages, and one of the authenticator setup. Most
 * only open an address; the others scroll or press once to show a sheet or a section, and stop
 * before anything is confirmed.
 */
import { button, field, shown } from "../app.ts";
import type { Stop } from "../stop.ts";

const AREA = "(app)/profile";

export const stops: Stop[] = [
  { name: "profile", route: AREA, as: "employee" },
  {
    name: "profile, a Viewer's access",
    route: AREA,
    as: "viewer",
    act: ({ page }) => page.getByTestId("m13.access.act.hours").scrollIntoViewIfNeeded(),
  },
  {
    name: "profile, language",
    route: AREA,
    as: "owner",
    act: ({ page, t }) => shown(page, t("profile.language")).click(),
  },
  {
    name: "profile, sign out",
    route: AREA,
    as: "employee",
    act: ({ page, t }) => button(page, t("auth.signOut")).click(),
  },
  { name: "profile, e-mail", route: `${AREA}/email`, as: "employee" },
  { name: "profile, employee's notifications", route: `${AREA}/notifications`, as: "employee" },
  { name: "profile, employer's notifications", route: `${AREA}/notifications`, as: "owner" },
  { name: "profile, security", route: `${AREA}/security`, as: "employee" },
  { name: "profile, password", route: `${AREA}/password`, as: "employee" },
  { name: "profile, devices", route: `${AREA}/devices`, as: "employee" },
  { name: "profile, data", route: `${AREA}/data`, as: "employee" },
  {
    name: "profile, delete account",
    route: `${AREA}/data`,
    as: "employee",
    // Opens the deletion but does not confirm it, so the employee's account is still there for
    // other stops.
    act: ({ page }) => page.getByTestId("mydata.delete").click(),
  },
  {
    name: "authenticator, codes not seen",
    route: "(app)/employer/totp-setup",
    as: "owner",
    async act({ page, t }) {
      // A success without any backup codes is the case to be shown. The answer is made up here and
      // the request never reaches the server, so 123456 is not checked and the owner's
      // authenticator stays off.
      const lost = { success: true, data: { backupCodes: [], tokens: null } };
      await page.route("**/totp/enable", (route) => route.fulfill({ json: lost }), { times: 1 });
      await button(page, t("auth.continue")).click();
      await button(page, t("auth.added")).click();
      await field(page, t("auth.suTotpCode")).fill("123456");
      await shown(page, t("auth.codesNotSeen")).waitFor();
    },
  },
];
