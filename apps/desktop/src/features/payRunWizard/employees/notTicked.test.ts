import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, workedPayment } from "../../../../test/wizardPayments.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";
import { notTicked } from "./notTicked.ts";

const PAYDAY = "2026-10-30";
const EARLIER = ["2026-07-31", "2026-08-28", "2026-09-30"];

function paidOn(facts: PayrollCreateRow, paydays: readonly string[], salary = 3000) {
  return paydays.reduce((paid, payday) => paidBefore(paid, [payday, salary]), facts);
}

const ada = paidOn(payFacts(), EARLIER);
const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 13, hoursTotal: 160 });
const mother = (startDate: string) => payFacts({ statutoryMaternityPay: leaveFrom(startDate, 39) });

test.each<[string, "named" | "not named", PayrollCreateRow]>([
  ["paid with the others", "named", ada],
  ["paid by the hour, each time", "named", paidOn(hourly, EARLIER)],
  ["starting", "named", payFacts({ dateStarted: "2026-10-05" })],
  ["left out the last time, too", "named", paidOn(payFacts(), EARLIER.slice(0, 2))],
  ["on paid leave", "named", paidOn(mother("2026-07-06"), EARLIER, 0)],
  ["on leave whose pay has ended", "not named", paidOn(mother("2025-12-01"), EARLIER, 0)],
  ["paid by the hour, now and then", "not named", paidOn(hourly, EARLIER.slice(1))],
  ["with another payday", "not named", paidOn(payFacts(), ["2026-08-27", "2026-09-28"])],
  ["paid already", "not named", paidOn(ada, ["2026-10-16"])],
  ["paid weekly", "not named", paidOn(payFacts({ payrollType: "W1" }), ["2026-10-23"])],
])("the review of a monthly run, without somebody %s: %s", (_who, expected, facts) => {
  const worked = workedPayment(ada, PAYDAY);
  const ben = asSent({ ...facts, _id: "ben", firstName: "Ben" });
  const factsById = new Map([...worked.basis.factsById, [ben._id, ben]]);
  const inRun = { ...worked, basis: { ...worked.basis, factsById } };
  const run = { paymentDate: PAYDAY, frequencies: ["M1"] } as const;
  const starter = workedPayment(payFacts({ _id: "cy", dateStarted: "2026-10-05" }), PAYDAY);
  const found = notTicked([candidateOf(ben, PAYDAY)], [inRun, starter], run, texts.en);
  expect([...found.values()].flat()).toEqual(expected === "named" ? ["Ben Low"] : []);
});
