/*
 * Describes two stops on the polls page, both with demo content: submitting a form with just one
 * of its three options filled, and asking to close a poll without confirming.
 */
import { addDemoContent } from "../../../test/content.ts";
import type { Stop } from "../../../test/stop.ts";

const route = "/polls";

export const stops: Stop[] = [
  {
    name: "results",
    route,
    prepare: addDemoContent,
    async act(tab) {
      await tab.button("Add option").click();
      await tab.enter({ Question: "Is the new import useful?", "Option 1": "Yes" });
      await tab.button("Open poll").click();
    },
  },
  { name: "close", route, prepare: addDemoContent, act: (tab) => tab.button("Close poll").click() },
];
