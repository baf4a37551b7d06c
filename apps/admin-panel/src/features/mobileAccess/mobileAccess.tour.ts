import { waitingOwner } from "@quorvex/server/test/casework";
import { withFixtures } from "../../../test/cases.ts";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";
import type { Tab } from "../../../test/tab.ts";

const EMAIL = "rosa.mills@post.example";

function prepare(panel: Panel): Promise<void> {
  return withFixtures(panel, async () => {
    await waitingOwner(EMAIL, {
      companyName: "Saltaire Mill Café Ltd",
      companyEmail: "hello@millcafe.example",
    });
    await waitingOwner("d.price@post.example", { companyName: "Price & Sons" });
  });
}

async function lookUp(tab: Tab): Promise<void> {
  await tab.enter({ Email: EMAIL });
  await tab.button("Search").click();
  await tab.sees("Linked records");
}

export const stops: Stop[] = [
  { name: "empty", route: "/mobile-access" },
  { name: "queue", route: "/mobile-access", prepare, act: lookUp },
  {
    name: "suspend",
    route: "/mobile-access",
    prepare,
    async act(tab) {
      await lookUp(tab);
      await tab.button("Suspend").click();
    },
  },
];
