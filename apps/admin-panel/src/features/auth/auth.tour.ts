/*
 * Visits the login page in two states: as a new visitor, and after a session has ended while a
 * poll was being written.
 */
import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [
  { name: "login", route: "/login", as: "visitor" },
  {
    name: "session-ended",
    route: "/polls",
    allow: [/^401 /u],
    // The question is typed first so that there is unsaved text when the session ends. Opening
    // another page then triggers the request that fails.
    async act(tab) {
      await tab.enter({ Question: "Is the new dashboard useful?" });
      // Neither the token nor the cookie is accepted any more.
      await tab.page.context().clearCookies();
      // Blanking the header on every API call makes the token useless at once, with no wait for it
      // to expire.
      await tab.page.route("**/api/v1/**", (request) =>
        request.continue({ headers: { ...request.request().headers(), authorization: "" } }),
      );
      await tab.page.getByRole("link", { name: "Announcements" }).click();
      await tab.sees("Your session has ended.");
    },
  },
];
