/** Whether the year's pay of a job is known from 6 April on. Tax is on the Week1/Month1 basis for the same reason. */
import type { Day, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { historyFromYearStart } from "../../calendar/priorPayroll.ts";
import { taxYearOf } from "../../calendar/taxCalendar.ts";
import { openingForTaxYear } from "../../employment/openingYtd.ts";
import { isNewStarterSource } from "../../employment/starterSetup.ts";
import { paidIn } from "./taxBasisOf.ts";

/** The first payday here in the tax year, if it isn't known what the job was paid from 6 April until then. */
export function earlierPayUnknownUntil(
  facts: PayrollCreateRow,
  payDay: Day,
  period: PeriodIdentity,
): Day | null {
  const { startYear } = taxYearOf(payDay);
  const isKnown =
    facts.noEarlierPayIn?.includes(startYear) ||
    openingForTaxYear(facts, payDay) !== null ||
    isNewStarterSource(facts.starterType?.source) ||
    paidIn(startYear - 1, facts).length > 0;
  const payrolls = [...paidIn(startYear, facts), { paymentDate: payDay, period }];
  if (isKnown || historyFromYearStart(payrolls, payDay, facts.dateStarted)) return null;
  return payrolls.reduce(
    (first, { paymentDate }) => (paymentDate < first ? paymentDate : first),
    payDay,
  );
}
