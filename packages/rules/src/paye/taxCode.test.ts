/*
 * Checks that typed tax codes are brought to one stored form or refused with a reason, and that a
 * code splits into region, kind and number.
 */
import { expect, test } from "vitest";
import { normaliseTaxCode, parseTaxCode } from "./taxCode.ts";

// A bare "S" becomes "S1257L" before it is parsed. The marker is cut off and only sets the last
// column.
test.each([
  ["k475", "K475", "K475", null, false],
  ["s1257l", "S1257L", "1257L", "S", false],
  ["1257L W1", "1257L", "1257L", null, true],
  ["1185L W1/M1", "1185L", "1185L", null, true],
  ["1100LX", "1100L", "1100L", null, true],
  ["sbr m1", "SBR", "BR", "S", true],
  ["S", "S1257L", "1257L", "S", false],
  ["C", "C1257L", "1257L", "C", false],
  ["SD3", "SD3", "D3", "S", false],
  ["CD1", "CD1", "D1", "C", false],
  ["0T", "0T", "0T", null, false],
  ["NT", "NT", "NT", null, false],
])("%s is kept as %s", (typed, code, fpsCode, regime, basisNonCumulative) => {
  expect(normaliseTaxCode(typed)).toEqual({ ok: true, code, fpsCode, regime, basisNonCumulative });
});

// "1257LW1W1" loses one marker in `normaliseTaxCode`; the parser forgives the second, but
// `FPS_TAX_CODE` doesn't. "SD4" is well formed, yet above Scotland's D3.
test.each<[unknown, string]>([
  ["", "EMPTY"],
  ["   ", "EMPTY"],
  [undefined, "EMPTY"],
  ["D2", "D_RATE"],
  ["CD2", "D_RATE"],
  ["SD4", "D_RATE"],
  ...["SNT", "CNT", "01257L", "1257P", "K0", "X", "W1", "2000000L", "D10", "1257LW1W1", "SX"].map(
    (code): [string, string] => [code, "FORMAT"],
  ),
])("%s is not a valid tax code: %s", (typed, reason) => {
  expect(normaliseTaxCode(typed)).toEqual({ ok: false, reason });
});

test("parses a code into its parts", () => {
  expect(parseTaxCode("SK100X")).toEqual({ region: "scotland", kind: "K", number: 100 });
  expect(parseTaxCode("CD0")).toEqual({ region: "wales", kind: "D", number: 0, dIndex: 0 });
  expect(parseTaxCode("0T")).toEqual({ region: "england", kind: "suffix", number: 0 });
});
