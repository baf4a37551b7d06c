import { expect, test } from "vitest";
import { parseDay, parseNumber } from "./parsing.ts";

test.for([
  ["£1,234.50", 1234.5],
  [" 1 234 ", 1234],
  ["£ 1 250 000,50", 1_250_000.5],
  ["12,50 £", 12.5],
  ["− 5", -5],
  ["-£5", -5],
  [".5", 0.5],
  ["12.", 12],
  ["37,5", 37.5],
  ["-7,25", -7.25],
  [",5", 0.5],
  ["0,500", 0.5],
  ["1,250", 1250],
  ["1,250.50", 1250.5],
  ["", null],
] as const)("the number %j is read as %j", ([text, value]) => {
  expect(parseNumber(text, 2)).toEqual({ ok: true, value });
});

test.for([
  "15.000",
  "1.500",
  "1234,500",
  "1.234,50",
  "1,2345",
  "1.005",
  "1e3",
  "12a",
  "-",
  ".",
  "12 50",
  "37 5",
  "12£50",
])("the number %j is refused", (text) => expect(parseNumber(text, 2).ok).toBe(false));

test.for([
  ["0.125", 0.125],
  ["12.345", 12.345],
  ["0,125", 0.125],
  ["1,250", 1250],
] as const)("with four decimals, %j is read as %j", ([text, value]) => {
  expect(parseNumber(text, 4)).toEqual({ ok: true, value });
});

test("with four decimals, 15.000 is refused", () => {
  expect(parseNumber("15.000", 4).ok).toBe(false);
});

test.for([
  ["06/04/2026", "2026-04-06"],
  ["6.4.2026", "2026-04-06"],
  ["06042026", "2026-04-06"],
  ["2028-02-29", "2028-02-29"],
  ["", ""],
] as const)("the date %j is read as %j", ([text, value]) => {
  expect(parseDay(text)).toEqual({ ok: true, value });
});

test.for(["29/02/2026", "04/13/2026", "06/04/26", "06/04/0226"])("the date %j is refused", (text) =>
  expect(parseDay(text).ok).toBe(false),
);
