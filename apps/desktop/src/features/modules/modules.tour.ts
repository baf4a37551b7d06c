/*
 * Describes two stops on the modules page: one with three modules switched on beforehand, one
 * without that step.
 */
import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [
  {
    name: "page",
    route: "/modules",
    prepare: (desktop) => desktop.switchOn(["note", "task", "files"]),
  },
  { name: "all-off", route: "/modules", as: "employer" },
];
