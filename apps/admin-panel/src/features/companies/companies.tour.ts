/*
 * Defines the stops at which the companies pages are visited: the list, an agent, the disable
 * dialog, a fresh temporary password and a refused viewer. Each stop's prepare step finds or makes
 * the account, and returns the id for routes that contain one.
 */
import { makeCompany, makeUser } from "@quorvex/server/test/people";
import { withFixtures } from "../../../test/cases.ts";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

/**
 * Looks up an account that already exists, so it creates nothing.
 */
async function bureau({ admins }: Panel) {
  const [{ _id: id }] = (await admins.call("GET", "/companies?search=hill")) as [{ _id: string }];
  return { id };
}

/**
 * Makes an inactive employer whose own company carries the details, which gives the list a
 * disabled row.
 */
function employer(panel: Panel) {
  return withFixtures(panel, async () => {
    const user = await makeUser({
      type: "employer",
      firstName: "Mei",
      lastName: "Tan",
      status: "inactive",
    });
    const details = {
      companyName: "Tan's Bakery Ltd",
      companyCity: "York",
      companyEmail: "mei@tans.example",
    };
    const { id } = await makeCompany({
      agentId: user._id,
      owner: true,
      registryType: "employer",
      ...details,
    });
    return { id };
  });
}

export const stops: Stop[] = [
  { name: "list", route: "/companies", prepare: employer },
  { name: "agent", route: "/companies/:id", prepare: bureau },
  {
    name: "disable",
    route: "/companies/:id",
    prepare: bureau,
    // Stops after the first click, so the dialog stays open and the account is unchanged.
    act: (tab) => tab.button("Disable account").click(),
  },
  {
    name: "password",
    route: "/companies/:id",
    prepare: employer,
    async act(tab) {
      await tab.button("Reset password").click();
      await tab.sees("A new temporary password will be generated.");
      await tab.button("Reset password").click();
      await tab.sees("New temporary password:");
    },
  },
  { name: "refused", route: "/companies/:id", prepare: bureau, as: "viewer", allow: [/403 GET/u] },
];
