import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, sickOn, workedPayment } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { sickDaysOffText } from "./sickDaysOff.ts";

const paid = (...paydays: Day[]) => paydays.reduce((now, day) => afterPayday(now, day), payFacts());
const BY_THE_HOUR = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;

test.each<[string, PayrollCreateRow, Day, number, string]>([
  [
    "of the payment's own HMRC month",
    { ...paid("2026-05-29"), ...sickOn("2026-06-08", "2026-06-30") },
    "2026-06-30",
    2550,
    "17 of 20 working days, 06/06–05/07",
  ],
  [
    "of two months, by the salary of each",
    { ...paid("2026-05-29"), ...sickOn("2026-06-01", "2026-06-12") },
    "2026-06-30",
    // 5/23 and 5/20 of 3,000.
    1402.17,
    "5 of 23 working days, 06/05–05/06; 5 of 20 working days, 06/06–05/07",
  ],
  [
    "that waited since an early payday",
    { ...paid("2026-05-08", "2026-06-10"), ...sickOn("2026-06-22", "2026-06-26") },
    "2026-07-10",
    750,
    "5 of 20 working days, 06/06–05/07",
  ],
  [
    "of hourly staff",
    { ...payFacts(BY_THE_HOUR), ...sickOn("2026-06-08", "2026-06-12") },
    "2026-06-30",
    0,
    "",
  ],
])("the deduction for sick days names its working days: those %s", (...row) => {
  const [_days, facts, payday, pounds, said] = row;
  const worked = workedPayment(facts, payday);
  expect(worked.summary?.sickDeduction).toBe(pounds);
  expect(sickDaysOffText(worked, texts.en)).toBe(said);
});
