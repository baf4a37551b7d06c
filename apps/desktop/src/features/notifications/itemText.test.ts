import { NOTIFICATION_PARAMS, type ParamKind } from "@quorvex/contracts/notificationCodes";
import { expect, test } from "vitest";
import { itemText, notificationParams } from "./itemText.ts";
import { texts } from "./texts.ts";

const SAMPLES: Record<ParamKind, unknown> = {
  text: "26-27",
  number: 7,
  day: "2026-11-19",
  instant: "2026-11-19T09:30:00.000Z",
  list: ["1046", "7801"],
  reasons: ["levy", "final"],
  freq: "W2",
  statType: "statutoryMaternityPay",
};

test.for(["en", "tr"] as const)("every code has a title and a body in %s", (language) => {
  const t = texts[language];
  const faulty = Object.entries(NOTIFICATION_PARAMS).filter(([code, kinds]) => {
    const entries = Object.entries<ParamKind>(kinds);
    const params = Object.fromEntries(entries.map(([name, kind]) => [name, SAMPLES[kind]]));
    const { title, body } = itemText({ code, params }, t);
    const raw = /[{}]|2026-11|W2|statutoryM|levy/u;
    return title === t("notifications.unknown") || body === "" || raw.test(title + body);
  });
  expect(faulty.map(([code]) => code)).toEqual([]);
});

test("a request from the phone says what it is about", () => {
  const item = { code: "request.new", params: { ref: "RQ-2611-0042", kind: "leaver" } };
  expect(itemText(item, texts.en).title).toBe("Leaver: new request RQ-2611-0042");
  expect(itemText(item, texts.tr).title).toMatch(/^İşten ayrılma: /u);
});

test("parameters are worded, and the item is left as it is", () => {
  const params = { reasons: ["levy", "final"], errors: [1046, 7801], due: "2026-11-19" };
  expect(notificationParams({ code: "epsMonthDue", params }, texts.en)).toMatchObject({
    reasons: "Apprenticeship Levy, final submission",
    errors: "1046, 7801",
    due: "19 November 2026",
    employee: "",
  });
  expect(params.reasons).toEqual(["levy", "final"]);
});

test.for([
  ["transferRevertRequested", "The other agent asks to undo a transfer", ""],
  ["transferIncoming", "The other agent asks you to take over a company", ""],
  ["transferNeedsApproval", "The other agent asks to take over Weir Ltd", "Weir Ltd"],
  ["transferCompletedOut", "Weir Ltd has moved to the other agent", "Weir Ltd"],
] as const)("%s of an office without a name is titled %j", ([code, title, companyName]) => {
  const item = { code, params: { ref: "TR-1", officeName: "", companyName } };
  expect(itemText(item, texts.en).title).toBe(title);
  expect(itemText(item, texts.tr).title).toMatch(/[Dd]iğer büro/u);
  const named = { code, params: { ...item.params, officeName: "Hill Payroll" } };
  expect(itemText(named, texts.en).title).toContain("Hill Payroll");
});

test("a month without a pay run asks for the forgotten one before the EPS", () => {
  const params = { taxMonth: 5, due: "2026-09-19" };
  const bodyOf = (reasons: string[]) =>
    itemText({ code: "epsMonthOverdue", params: { ...params, reasons } }, texts.en).body;
  expect(bodyOf(["noPayment", "levy"])).toBe(
    "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS, which was due on 19 September 2026.",
  );
  expect(bodyOf(["noPaymentInfrequent"])).toBe(
    "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS, which was due on 19 September 2026. It can also declare a period of inactivity.",
  );
  expect(bodyOf(["levy"])).toBe("It was due on 19 September 2026. Reason: Apprenticeship Levy.");
});

test.for([
  ["2026-11-06", "2026-11-06", "warning", /^Pay run due on 6 November 2026: .* HMRC\.$/u],
  ["2026-11-06", "2026-11-07", "warning", /^No pay run was made for 6 November 2026: /u],
  ["2027-01-23", "2027-01-25", "info", /^Pay run due on 23 January 2027: /u],
  ["2026-12-28", "2026-12-24", "warning", /pay people by 24 December 2026\.$/u],
  ["2026-12-28", "2026-12-25", "warning", /^Pay run due on 28 December 2026: .* HMRC\.$/u],
] as const)(
  "the payday %s without a pay run, read on %s as %s",
  ([payDate, today, severity, words]) => {
    const item = { code: "payrollRunDue" as const, severity, params: { payDate, freq: "W1" } };
    const { title, body } = itemText(item, texts.en, today);
    expect(`${title}: ${body}`).toMatch(words);
  },
);

test.for([
  ["2026-11-22", "2026-11-12", "20 November 2026"],
  ["2026-11-22", "2026-11-21", "22 November 2026"],
  ["2026-12-22", "2026-12-12", "22 December 2026"],
] as const)("the PAYE payment due on %s, read on %s, is due on %s", ([due, today, shown]) => {
  const item = { code: "payePaymentDue" as const, params: { taxMonth: 7, due } };
  expect(itemText(item, texts.en, today).title).toBe(`PAYE payment due on ${shown}`);
});

test("an annual scheme's pay run is due by the last day of its month", () => {
  // Easter Sunday.
  const params = { payDate: "2026-04-05", freq: "MA" };
  expect(itemText({ code: "payrollRunDue", params }, texts.en, "2026-03-06")).toMatchObject({
    title: "Annual pay run due by 5 April 2026",
    body: "Make the annual pay run, and send it to HMRC. No bank pays on that day, so pay people by 2 April 2026.",
  });
});

test("an unknown code and missing parameters show no key or placeholder", () => {
  expect(itemText({ code: "fromANewerServer" }, texts.en).title).toBe("New notification");
  expect(itemText({ code: "fpsSendError", params: { payDate: "2026-10-28" } }, texts.en).body).toBe(
    "The pay run of 28 October 2026 has not reached HMRC.",
  );
});
