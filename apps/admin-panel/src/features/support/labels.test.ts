/*
 * Checks the wording of file sizes and of a reply's delivery.
 */
import { expect, test } from "vitest";
import { deliveryOf, fileSize } from "./labels.ts";

// 100 bytes would round to 0 KB, so the first row covers the minimum of 1. The third row sits
// exactly on the step to MB.
test.each([
  [100, "1 KB"],
  [1_536, "2 KB"],
  [1_048_576, "1.0 MB"],
  [2_621_440, "2.5 MB"],
])("%i bytes are %s", (bytes, text) => {
  expect(fileSize(bytes)).toBe(text);
});

test.each([
  [{ state: "sending", email: "sent" }, "Sending notification and e-mail…"],
  [{ state: "done", notified: true, email: "skipped" }, "Notified in the app · no e-mail address"],
  [{ state: "done", notified: false, email: "failed" }, "App notification failed · e-mail failed"],
  [{ state: "done", notified: true }, "Notified in the app"],
] as const)("the delivery %j reads: %s", (delivery, text) => {
  expect(deliveryOf(delivery).text).toBe(text);
});
