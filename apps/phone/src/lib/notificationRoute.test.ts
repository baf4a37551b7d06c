/*
 * The lookup order is pinned here: a publication with an id opens that payslip, then `refKind`
 * decides, then `type`, and an unknown type gives null.
 */
import { expect, test } from "vitest";
import { routeForNotification } from "./notificationRoute";

test.each([
  [
    { type: "hmrc_due_soon", refKind: "publication", refId: "a/b" },
    "/(app)/employee/payslips/a%2Fb",
  ],
  [{ refKind: "publication", refId: "" }, "/(app)/employee/payslips"],
  [{ type: "payrun_rejected", refKind: "payrun" }, "/(app)/employer/payruns"],
  [{ type: "constructor" }, null],
  [undefined, null],
])("%j opens %s", (notification, route) => {
  expect(routeForNotification(notification)).toBe(route);
});
