/*
 * Lists the states in which the announcements page is visited: empty, an urgent draft, the send
 * confirmation and a viewer's page. Each stop names a route and may add a role, demo content and
 * steps to perform. No step here completes a send.
 */
import { addDemoContent } from "../../../test/content.ts";
import type { Stop } from "../../../test/stop.ts";
import type { Tab } from "../../../test/tab.ts";

const route = "/announcements";

async function write(tab: Tab): Promise<void> {
  await tab.enter({
    Title: "HMRC's gateway is slow today",
    Text: "Submissions take up to an hour.\nThere is no need to send them again.",
    Link: "/companies",
  });
}

export const stops: Stop[] = [
  { name: "empty", route },
  {
    name: "urgent",
    route,
    prepare: addDemoContent,
    async act(tab) {
      await write(tab);
      await tab.page.getByRole("radio", { name: "Urgent" }).check();
      await tab.page.getByRole("radio", { name: "One account" }).check();
      await tab.enter({ Account: "hill" });
      // The suggestions arrive after typing, so the stop waits for one ending in "· agent" before
      // it counts as reached.
      await tab.button(/· agent$/u).waitFor();
    },
  },
  {
    name: "confirm",
    route,
    // Ends with the confirmation open and unanswered, which is the state this stop is for.
    async act(tab) {
      await write(tab);
      await tab.page.getByRole("radio", { name: "One role" }).check();
      await tab.button("Send announcement").click();
    },
  },
  { name: "viewer", route, as: "viewer", prepare: addDemoContent },
];
