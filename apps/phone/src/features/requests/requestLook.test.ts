/*
 * Covers the order of the list, the name shown on a row, the fallbacks for unknown codes, and how
 * hidden pay reads among a request's answers.
 */
import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import { requestAnswers } from "./answers";
import { aboutOf, kindLook, statusLook, waitingFirst } from "./requestLook";

test("requests that wait for the person come first, and otherwise the order stays", () => {
  const rows = ["open", "waiting_client", "in_progress", "waiting_client"].map((status, id) => ({
    status,
    id,
  }));
  // The ids are the original positions. Rows 1 and 3 wait, so they move up, and 0 and 2 follow in
  // their old order.
  expect(waitingFirst(rows).map(({ id }) => id)).toEqual([1, 3, 0, 2]);
});

test.each([
  ["employer", "Final pay", "Joan Ward"],
  ["employer", "Joan Ward", undefined],
  ["employee", "Final pay", undefined],
] as const)("a row of the %s called %s names %s", (source, subject, name) => {
  const row = { source, subject, employeeName: "Joan Ward" } as ClientRequestRow;
  expect(aboutOf(row)).toBe(name);
});

test("a kind or a status from a newer service is still drawn", () => {
  expect(kindLook("appeal")).toEqual({ icon: "inbox", label: "requests.kindQuestion" });
  // `toBe` holds because the fallback returns the very `STATUS.open` object, not a copy.
  expect(statusLook("parked")).toBe(statusLook("open"));
});

test("pay that a Viewer may not see reads as hidden, never as an amount", () => {
  // The pay has a type but no amount, which is what must read as "Hidden".
  const payload = { fields: { pay: { type: "salary" as const } }, effectiveDate: "2026-12-01" };
  expect(requestAnswers({ kind: "change", payload }, TRANSLATORS.en)).toEqual([
    ["staff.changePay", "Annual salary · Hidden"],
    ["staff.effectiveDate", "1 Dec 2026"],
  ]);
});
