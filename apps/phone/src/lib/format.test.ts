import { afterEach, expect, test, vi } from "vitest";
import { replaceLang } from "../i18n/currentLang";
import { TRANSLATORS } from "../i18n/translate";
import { formatDate, formatNino, money } from "./format";
import { notificationTitle } from "./notificationTitle";
import {
  monthYear,
  payDateLine,
  payDatesLine,
  takeHomeLine,
  translatePeriodLabel,
} from "./payPeriod";
import { matchesSearch } from "./search";

afterEach(() => {
  vi.useRealTimers();
  replaceLang("en");
});

test.each([
  [2747.44, "£2,747.44"],
  [0.125, "£0.13"],
  [-9.5, "−£9.50"],
  [-0, "£0.00"],
  [null, "—"],
  [Number.NaN, "—"],
])("%s is shown as %s", (amount, text) => {
  expect(money(amount)).toBe(text);
});

test.each([
  ["2026-09-06", undefined, "6 Sep 2026"],
  ["2026-07-31T23:30:00Z", undefined, "1 Aug 2026"],
  ["2026-12-31T23:30:00Z", undefined, "31 Dec 2026"],
  ["2026-09-06", { year: undefined }, "6 Sep"],
  ["2026-09-06", { month: "long" }, "6 September 2026"],
  ["soon", undefined, ""],
  [null, undefined, ""],
] as const)("the date %s with %o is %s", (date, options, text) => {
  expect(formatDate(date, options)).toBe(text);
});

// A phone formats with its own locale data, which may write British dates in another order.
test.each(["en-US", "en-GB", "en-CA", "hu-HU"])(
  "days and amounts are right on a phone that writes them as %s does",
  async (locale) => {
    vi.resetModules();
    const { DateTimeFormat, NumberFormat } = Intl;
    vi.spyOn(Intl, "DateTimeFormat").mockImplementation(function format(_locale, options) {
      return new DateTimeFormat(locale, options);
    });
    vi.spyOn(Intl, "NumberFormat").mockImplementation(function format(_locale, options) {
      return new NumberFormat(locale, options);
    });
    const { ukToday } = await import("@quorvex/rules/calendar/days");
    const format = await import("./format");
    const summerNight = new Date("2026-07-31T23:30:00Z");
    expect(ukToday(summerNight)).toBe("2026-08-01");
    expect(format.londonDate(summerNight)).toEqual({ day: 1, month: 8, year: 2026 });
    expect(format.money(1_234_567.8)).toBe("£1,234,567.80");
  },
);

test.each([
  ["qq-12-34-56-cx", "QQ 12 34 56 C"],
  ["ab12", "AB 12"],
  [null, ""],
])("the NI number %s is %s", (nino, text) => {
  expect(formatNino(nino)).toBe(text);
});

test.each([
  [{ label: "Month 1", paymentDate: "2026-04-25T00:00:00Z" }, "April 2026"],
  [{ label: "Mar 2026", paymentDate: "2026-10-28" }, "October 2026"],
  [{ label: "December 2026", paymentDate: "2027-01-02" }, "December 2027"],
  [{ label: "Week 3", paymentDate: "unknown" }, "Week 3"],
  [null, ""],
])("the period %o is %s", (period, text) => {
  expect(monthYear(period)).toBe(text);
});

test.each([
  ["Month 6", "6. ay"],
  ["Week 23", "23. hafta"],
  ["October 2026", "October 2026"],
])("the period label %s is %s in Turkish", (label, text) => {
  expect(translatePeriodLabel(label, TRANSLATORS.tr)).toBe(text);
});

test("a payday is said to be paid from that day in London on", () => {
  const lineAt = (now: string, options = {}) => {
    vi.setSystemTime(now);
    return payDateLine("2026-10-28", TRANSLATORS.en, options);
  };
  expect([
    lineAt("2026-10-27T23:59:00Z"),
    lineAt("2026-10-28T00:00:00Z"),
    lineAt("2026-10-29T00:00:00Z", { isDraft: true }),
  ]).toEqual(["Pay date 28 Oct 2026", "Paid 28 Oct 2026", "Pay date 28 Oct 2026"]);
  expect(payDateLine(null, TRANSLATORS.en)).toBe("");
});

test("a week's pay isn't called the month's, and a sum doesn't have the date of its last payday", () => {
  const t = TRANSLATORS.en;
  const paymentDate = "2026-11-27";
  expect([
    takeHomeLine({ label: "Month 8", paymentDate }, t),
    takeHomeLine({ label: "Week 34", paymentDate }, t),
    payDatesLine([paymentDate], t),
    payDatesLine(["2026-11-20", paymentDate], t),
    payDatesLine([], t),
  ]).toEqual([
    "November take-home pay",
    "Take-home pay",
    payDateLine(paymentDate, t),
    "Sum of 2 paydays",
    "",
  ]);
});

test("Turkish screens write dates and months as the payslips do", () => {
  replaceLang("tr");
  expect([
    formatDate("2026-10-28"),
    formatDate("2026-10-28", { day: undefined, month: "long" }),
    monthYear({ label: "Month 7", paymentDate: "2026-10-28" }),
    payDateLine("2026-10-28", TRANSLATORS.tr, { isDraft: true }),
  ]).toEqual(["28 Oct 2026", "October 2026", "October 2026", "Ödeme tarihi 28 Oct 2026"]);
});

test.each([
  [{ due: "2026-11-20" }, "PAYE due on 20 Nov"],
  [null, "A PAYE payment is due soon"],
])("a notice of a PAYE payment with %o is titled %s", (params, title) => {
  expect(notificationTitle({ type: "hmrc_due_soon", params }, TRANSLATORS.en)).toBe(title);
});

test.each([
  ["İsmail Kaya", "ismail", true],
  ["IŞIK", "ışık", true],
  ["Amelia", "ismail", false],
])("%s matches the search %s: %s", (text, search, matches) => {
  expect(matchesSearch(text, search)).toBe(matches);
});
