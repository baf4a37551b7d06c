/*
 * Shows both home screens, the employer's also as an employee without a link sees it.
 */
import type { Stop } from "../stop.ts";

export const stops: Stop[] = [
  { name: "employee home", route: "(app)/employee", as: "employee" },
  { name: "employer home", route: "(app)/employer", as: "owner" },
  { name: "employer home, without a link", route: "(app)/employer", as: "employee" },
];
