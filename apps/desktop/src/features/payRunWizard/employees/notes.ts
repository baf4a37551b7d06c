/** The notes beside an employee on step 1. */
import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { NiRefundDue } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { addPounds, penceOf, poundsOf, sumPounds } from "@quorvex/rules/money/pounds";
import { periodSalaryOf } from "@quorvex/rules/pay/usualPay";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { texts as messageTexts } from "../../fpsMessages/texts.ts";
import type { T } from "../texts.ts";
import { blockingNote, type RunNote } from "../payment/blockingNote.ts";
import { leaverNote } from "../run/notAdded.ts";
import type { Candidate } from "../run/selection.ts";

/** An extra payment that HMRC hears of in time, if that is still possible. */
function refundAdvice({ from, to }: NiRefundDue, today: Day, t: T): string {
  const isLate = to < today;
  const first = !isLate && today > from ? today : from;
  const dates = { from: formatDate(first), to: formatDate(to) };
  const advice = t("createPayrollModal.p51.refundDueWhy", dates);
  if (!isLate) return advice;
  const reason = messageTexts[t.language]("lateReasons.H");
  return `${advice} ${t("createPayrollModal.p51.refundDueLate", { reason })}`;
}

function aggregationNotes({ facts, flags }: Candidate, today: Day, t: T): RunNote[] {
  const notes: RunNote[] = [];
  const refund = flags.niRefundDue;
  if (flags.niAggregated)
    notes.push({
      tone: "info",
      label: t("createPayrollModal.p51.badge"),
      why: t("createPayrollModal.p51.badgeWhy"),
    });
  if (refund) {
    notes.push({
      tone: "warning",
      label: t("createPayrollModal.p51.refundDue", {
        ee: formatMoney(refund.employee),
        er: formatMoney(refund.employer),
      }),
      why: refundAdvice(refund, today, t),
    });
  }
  if (facts.niElsewhere && !flags.niAggregated) {
    const companies = facts.niElsewhere.companies?.join(", ");
    const why = companies
      ? t("createPayrollModal.p51.elsewhereWhyNamed", { companies })
      : t("createPayrollModal.p51.elsewhereWhy");
    notes.push({ tone: "warning", label: t("createPayrollModal.p51.elsewhere"), why });
  }
  return notes;
}

export function notesOf(candidate: Candidate, today: Day, t: T): RunNote[] {
  return [
    leaverNote(candidate.facts, t),
    blockingNote(candidate.flags, t),
    ...aggregationNotes(candidate, today, t),
  ].filter((note) => note !== null);
}

/** What one period usually pays, or the imported hours do, and how that is made up. */
export function periodPayOf(
  { facts }: Candidate,
  imported: ImportedPayRow | undefined,
  t: T,
): { pounds: number | null; why: string } {
  if (palOnly(facts) || normaliseFreq(facts.payrollType) === null) return { pounds: null, why: "" };
  if (facts.salaryType !== "hourly") {
    const salary = periodSalaryOf(facts);
    const onTop = sumPounds(Object.values(imported?.additions ?? {}));
    const made = onTop > 0 ? "salariedAnd" : "salaried";
    const why = t(`createPayrollPage.table.${salary ? made : "noSalary"}`, {
      amount: formatMoney(onTop),
    });
    return { pounds: addPounds(salary, onTop) || null, why };
  }
  if (imported) {
    const pence = imported.hourLines.reduce((sum, { amount }) => sum + penceOf(amount), 0);
    return { pounds: poundsOf(pence), why: "" };
  }
  const { hourlyPrice: rate, hoursTotal: hours } = facts;
  if (!rate || !hours)
    return { pounds: null, why: t(`createPayrollPage.table.${rate ? "noHours" : "noRate"}`) };
  return {
    pounds: poundsOf(plainHoursPence(centiHours(hours) ?? 0, penceOf(rate))),
    why: t("createPayrollPage.table.hourlyAt", { rate: formatMoney(rate), hours }),
  };
}
