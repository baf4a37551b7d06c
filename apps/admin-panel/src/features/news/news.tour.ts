import { addDemoContent } from "../../../test/content.ts";
import type { Stop } from "../../../test/stop.ts";

const route = "/news";

export const stops: Stop[] = [
  { name: "problems", route, act: (tab) => tab.button("Publish item").click() },
  {
    name: "edit",
    route,
    prepare: addDemoContent,
    act: (tab) => tab.button("Edit Import hours from a timesheet file").click(),
  },
  {
    name: "edit-another",
    route,
    prepare: addDemoContent,
    async act(tab) {
      await tab.enter({ Title: "New rates from 6 April" });
      await tab.button("Edit Import hours from a timesheet file").click();
    },
  },
  { name: "link", route, act: (tab) => tab.button("Insert link").click() },
];
