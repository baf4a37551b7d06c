/*
 * Lists the transfer pages to visit, each as a route with an optional preparation and a final act.
 * A prepare function builds its case through the API fixtures and returns the id that the route's
 * :id needs.
 */
import { ambiguousClaim, disputedTransfer } from "@quorvex/server/test/casework";
import { makeParties, moveCompany } from "@quorvex/server/test/transfers";
import { withFixtures } from "../../../test/cases.ts";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

/**
 * Narrows the fixture's result to the id, the one value the route needs.
 */
async function disputed(panel: Panel) {
  const { id } = await withFixtures(panel, (api) =>
    disputedTransfer(api, { companyName: "Ilkley Cycles Ltd" }),
  );
  return { id };
}

async function ambiguous(panel: Panel) {
  const { id } = await withFixtures(panel, (api) =>
    ambiguousClaim(api, { companyName: "Aire Roofing Ltd" }),
  );
  return { id };
}

/**
 * Carries a move right through, so that the page shows a finished transfer.
 */
function completed(panel: Panel) {
  return withFixtures(panel, async (api) => ({
    id: await moveCompany(await makeParties(api, { companyName: "Bramley Vets Ltd" })),
  }));
}

export const stops: Stop[] = [
  { name: "empty", route: "/transfers" },
  { name: "disputed", route: "/transfers/:id", prepare: disputed },
  { name: "completed", route: "/transfers/:id", prepare: completed },
  { name: "ambiguous", route: "/transfers/:id", prepare: ambiguous },
  {
    name: "dialog",
    route: "/transfers/:id",
    prepare: ambiguous,
    // Opens the dialog and stops there, leaving the claim undecided.
    act: (tab) => tab.button("Choose the company").click(),
  },
  { name: "list", route: "/transfers", prepare: disputed },
];
