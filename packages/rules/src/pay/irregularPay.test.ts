import { describe, expect, test } from "vitest";
import { buildPeriodIdentity, periodNumber } from "../calendar/payPeriods.ts";
import {
  type IrregularPayment,
  type IrregularPeriod,
  irregularPeriod,
  periodOptsOfPayroll,
  previousPaymentFor,
  taxDayForTables,
} from "./irregularPay.ts";

type Outcome = [from: string | null, to: string | null, kind: string, n: number, problem?: string];

function outcomeOf(period: IrregularPeriod | null): Outcome | null {
  if (!period) return null;
  const { from, to, problem, earningsPeriod } = period;
  const kind = earningsPeriod.defaulted ? "default" : earningsPeriod.kind;
  const { n } = earningsPeriod;
  return problem ? [from, to, kind, n, problem] : [from, to, kind, n];
}

function startedOn(dateStarted: string) {
  return { employee: { dateStarted } };
}

function entered(from: string, to = "") {
  return { entered: { from, to } };
}

describe("the earnings period of an irregular payment", () => {
  test.each<[string, Omit<IrregularPayment, "freq">, Outcome]>([
    [
      "as entered",
      { payDay: "2026-07-10", ...entered("2026-06-01", "2026-07-10") },
      ["2026-06-01", "2026-07-10", "days", 40],
    ],
    [
      "up to the payday without an end",
      { payDay: "2026-07-10", ...entered("2026-06-01") },
      ["2026-06-01", "2026-07-10", "days", 40],
    ],
    ["a week when nothing is known", { payDay: "2026-07-10" }, [null, null, "default", 1]],
    [
      "a week when only an end is entered",
      { payDay: "2026-07-10", ...entered("", "2026-07-01"), ...startedOn("2026-06-15") },
      [null, null, "default", 1],
    ],
    [
      "since the last payday",
      { payDay: "2026-03-10", lastPayDay: "2026-01-10" },
      ["2026-01-11", "2026-03-10", "months", 2],
    ],
    [
      "since the start of the employment",
      { payDay: "2026-07-10", ...startedOn("2026-06-15") },
      ["2026-06-15", "2026-07-10", "days", 26],
    ],
    [
      "a week when the employment starts later",
      { payDay: "2026-07-10", ...startedOn("2026-07-11") },
      [null, null, "default", 1],
    ],
    [
      "after the last irregular period, which ran past its payday",
      { payDay: "2026-06-20", lastPayDay: "2026-06-12", lastPeriodEnd: "2026-06-17" },
      ["2026-06-18", "2026-06-20", "weeks", 1],
    ],
    [
      "a week when that period isn't over yet",
      { payDay: "2026-06-15", lastPayDay: "2026-06-12", lastPeriodEnd: "2026-06-17" },
      [null, null, "default", 1],
    ],
    [
      "no longer than a year",
      { payDay: "2026-07-10", lastPayDay: "2024-01-01" },
      ["2025-07-10", "2026-07-10", "days", 366],
    ],
    [
      "refused when it ends before it starts",
      { payDay: "2026-07-10", ...entered("2026-07-01", "2026-06-01") },
      ["2026-07-01", "2026-06-01", "default", 1, "END_BEFORE_START"],
    ],
    [
      "refused when over a year is entered",
      { payDay: "2026-07-10", ...entered("2025-07-09") },
      ["2025-07-09", "2026-07-10", "default", 1, "TOO_LONG"],
    ],
    [
      "refused for a day that doesn't exist",
      { payDay: "2026-03-10", ...entered("2026-02-30") },
      [null, null, "default", 1, "BAD_DATE"],
    ],
  ])("%s", (_name, payment, outcome) => {
    expect(outcomeOf(irregularPeriod({ freq: "IR", ...payment }))).toEqual(outcome);
  });

  test("a scheduled payment has none of its own", () => {
    expect(irregularPeriod({ freq: "M1", payDay: "2026-07-10" })).toBeNull();
  });
});

describe("the earnings period of a one-off payment", () => {
  test.each<[string, Omit<IrregularPayment, "freq">, Outcome]>([
    [
      "the job up to the end entered",
      { payDay: "2026-06-08", ...startedOn("2026-05-04"), ...entered("", "2026-06-05") },
      ["2026-05-04", "2026-06-05", "days", 33],
    ],
    [
      "the job up to the payday",
      { payDay: "2026-06-08", ...startedOn("2026-05-04") },
      ["2026-05-04", "2026-06-08", "days", 36],
    ],
    [
      "no longer than a year",
      { payDay: "2026-06-08", ...startedOn("2020-01-01") },
      ["2025-06-08", "2026-06-08", "days", 366],
    ],
    [
      "at least a week",
      { payDay: "2026-06-05", ...startedOn("2026-06-01") },
      ["2026-06-01", "2026-06-05", "weeks", 1],
    ],
    [
      "refused when the job ends after it is paid",
      { payDay: "2026-06-05", ...startedOn("2026-06-01"), ...entered("", "2026-06-20") },
      ["2026-06-01", "2026-06-20", "days", 20, "IO_ENDS_AFTER_PAYDAY"],
    ],
  ])("%s", (_name, payment, outcome) => {
    expect(outcomeOf(irregularPeriod({ freq: "IO", ...payment }))).toEqual(outcome);
  });

  test("is taxed in the week in which the job ended", () => {
    const payDay = "2026-06-08";
    const job = irregularPeriod({
      freq: "IO",
      payDay,
      ...startedOn("2026-05-04"),
      ...entered("", "2026-06-05"),
    });
    expect(taxDayForTables("IO", payDay, job)).toBe("2026-06-05");
    expect(periodNumber(payDay, "IO", job?.periodOpts)).toBe(periodNumber("2026-06-05", "W1"));
    expect(taxDayForTables("IO", "2027-04-10", { to: "2027-04-02" })).toBe("2027-04-06");
    expect(taxDayForTables("IR", payDay, job)).toBe(payDay);
  });
});

describe("stored payments", () => {
  test("give the options that their identity was built with", () => {
    const june = { from: "2026-06-01", to: "2026-07-10" };
    const options = periodOptsOfPayroll({ payFreq: "IR", earningsPeriod: june });
    expect(buildPeriodIdentity("2026-07-10", "IR", options)).toMatchObject({
      start: "2026-06-01",
      end: "2026-07-10",
      number: periodNumber("2026-07-10", "W1"),
    });
    expect(periodOptsOfPayroll({ payFreq: "IO", earningsPeriod: { to: "2026-06-05" } })).toEqual({
      employmentEndDate: "2026-06-05",
    });
    expect(periodOptsOfPayroll({ payFreq: "M1", earningsPeriod: june })).toEqual({});
    expect(periodOptsOfPayroll({ payFreq: "IR" })).toEqual({});
  });

  test("give the previous payment of a payday, including one from previous software", () => {
    const payments = [
      { paymentDate: "2026-06-12", period: { freq: "IR" as const, end: "2026-06-17" } },
      { paymentDate: "2026-06-20", period: { freq: "IR" as const, end: "2026-06-24" } },
    ];
    const employee = {
      payrollType: "M1",
      starterType: { source: "existing" },
      openingYtd: { taxYearStart: 2026, lastPayDate: "2026-06-15" },
    };
    const none = { lastPayDay: null, lastPeriodEnd: null };
    expect(previousPaymentFor(payments, null, "2026-06-20")).toEqual({
      lastPayDay: "2026-06-12",
      lastPeriodEnd: "2026-06-17",
    });
    expect(previousPaymentFor(payments, employee, "2026-06-20")).toEqual({
      lastPayDay: "2026-06-15",
      lastPeriodEnd: null,
    });
    expect(previousPaymentFor([], null, "2026-06-20")).toEqual(none);
    // A new starter's earlier pay comes from the P45 instead, and a new tax year starts from zero.
    const starter = { ...employee, starterType: { source: "p45" } };
    expect(previousPaymentFor([], starter, "2026-06-20")).toEqual(none);
    expect(previousPaymentFor([], employee, "2027-04-20")).toEqual(none);
  });
});
