/*
 * Checks path, stored role and former state together: the area in a path beats the stored role, a
 * final slash is ignored, and deeper screens have no tab.
 */
import { expect, test } from "vitest";
import { activeTabFor, roleFor } from "./tabs";

test.each([
  ["/employee/", "employer", false, "home"],
  ["/employer/more", null, true, "more"],
  ["/requests", null, false, "requests"],
  ["/requests", "employer", false, null],
  ["/chat", "employee", true, null],
  ["/employee/documents", null, true, "documents"],
  ["/employee/payslips/abc", null, false, null],
] as const)("%s with the role %s stored, former %s", (path, stored, former, tab) => {
  expect(activeTabFor(path, roleFor(path, stored), former)).toBe(tab);
});
