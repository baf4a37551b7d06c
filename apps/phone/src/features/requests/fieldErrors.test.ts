/*
 * Runs `addressErrors` on staff changes, an employee's own details and a plain message. Only the
 * names of the refused fields are compared, not the codes behind them.
 */
import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import { expect, test } from "vitest";
import { addressErrors } from "./fieldErrors";

const street = { line1: "4 Mill Lane", postcode: "LS1 4AP" };
const effectiveDate = "2026-12-01";

test.each<[string, Pick<NewRequest, "kind" | "payload">, string[] | null]>([
  [
    "one line, and no day",
    { kind: "change", payload: { fields: { address: street }, effectiveDate: null } },
    ["effectiveDate", "address.line2"],
  ],
  [
    "two lines",
    { kind: "change", payload: { fields: { address: { ...street, line2: "Leeds" } } } },
    null,
  ],
  [
    "no address",
    { kind: "change", payload: { fields: { jobTitle: "Foreman" }, effectiveDate } },
    null,
  ],
  [
    "an employee's own address",
    { kind: "details_change", payload: { fields: { address: street } } },
    ["address.line2"],
  ],
  ["a message", { kind: "question", payload: { message: "Why?" } }, null],
])("a request with %s", (_, request, wrong) => {
  const errors = addressErrors(request);
  // `errors &&` passes on the null of a request without errors, because `Object.keys(null)`
  // throws. Order counts too: `addressErrors` spreads what `validate` found first, so
  // `effectiveDate` comes before `address.line2`.
  expect(errors && Object.keys(errors)).toEqual(wrong);
});
