/** Warnings about benefits: those that pay another sum than the one entered, and those that nobody taxes. */
import {
  daysAvailable,
  earlierDay,
  isInTaxYear,
  laterDay,
  recordDay,
} from "@quorvex/rules/benefits/benefitYear";
import { isCoveredOn } from "@quorvex/rules/benefits/medicalCover";
import { payrolledByRecord } from "@quorvex/rules/benefits/payrolledByRecord";
import { daysOfRecord, isPayrolledBenefitRecord } from "@quorvex/rules/benefits/recordValue";
import { toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { penceOf } from "@quorvex/rules/money/pounds";
import { isPayrolledMedical } from "@quorvex/rules/ni/class1Benefits";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { type Earlier, type Facts, ordinaryPayrolls } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import type { CalculatedRow, Warnings, WarningText } from "./warning.ts";

type Allowance = Facts["benefits"][number];

/** Somebody with such an allowance expects the sum that was entered on every payday. */
const EVERY_PAYDAY: Readonly<Record<string, Allowance["paymentFrequency"]>> = {
  M1: "monthly",
  W1: "weekly",
};

const lineIn = ({ benefitLines }: Pick<Earlier, "benefitLines">, { _id }: Allowance) =>
  benefitLines?.find(({ id }) => id === _id);

function nameOf({ description, category }: Allowance, t: T): string {
  return textOf(description).trim() || t(`benefitNames.${category}`);
}

const isSame = (a: number, b: number) => Math.abs(penceOf(a) - penceOf(b)) <= 1;

function allowanceWarning(
  { facts, basis: { paymentDate }, payment }: CalculatedRow,
  allowance: Allowance,
  t: T,
): WarningText | null {
  const { payment: paid } = payment.payroll;
  const { periodsCovered = 1 } = paid;
  const { start, end } = taxYearOf(paymentDate);
  const employmentStart = toYmd(facts.dateStarted);
  const days = daysOfRecord(allowance, { leavingDay: leavingDayOf(facts), employmentStart });
  const from = laterDay(days.from, start) ?? start;
  const to = earlierDay(days.to, end) ?? end;
  const now = lineIn(paid, allowance)?.period ?? 0;
  if (from > to || (from > paymentDate && now === 0)) return null;

  const lastDay = recordDay(allowance.endDate);
  const entered = lastDay && lastDay < paymentDate ? 0 : allowance.amount * periodsCovered;
  const last = ordinaryPayrolls(facts).at(-1);
  const before = last && lineIn(last, allowance);
  const isAsBefore = before && isSame(now, (before.period / last.periodsCovered) * periodsCovered);
  if (isSame(now, entered) || isAsBefore) return null;

  const firstDay = recordDay(allowance.effectiveDate) ?? "";
  const mayBePaidElsewhere =
    firstDay < (paid.coveredRange ?? paid.period ?? { start }).start &&
    !facts.recentPayrolls.some((payroll) => lineIn(payroll, allowance));
  const name = nameOf(allowance, t);
  const range = { from: formatDate(from), to: formatDate(to) };
  const detail = t("warnings.allowance", {
    name,
    paid: formatMoney(now),
    entered: formatMoney(entered),
  });
  const advice = mayBePaidElsewhere ? ` ${t("warnings.allowanceElsewhere")}` : "";
  return {
    text: `${detail} ${t("warnings.allowanceSpread", range)}${advice}`,
    parts: { detail, advice: t("warnings.allowancesSpread", range) + advice },
  };
}

/** An allowance is spread over the tax year like any other benefit, and nobody expects that of money. */
function allowancesWarning(worked: CalculatedRow, t: T): WarningText[] {
  const { row, facts } = worked;
  if (row.supplementary || row.pal) return [];
  const found = facts.benefits
    .filter(
      (benefit) =>
        benefit.paidToEmployee &&
        isPayrolledBenefitRecord(benefit) &&
        benefit.paymentFrequency === EVERY_PAYDAY[facts.payrollType ?? ""],
    )
    .flatMap((allowance) => allowanceWarning(worked, allowance, t) ?? []);
  // The review has one line a person for an advice that several people share.
  return found.length > 1 ? found.map(({ text }) => ({ text })) : found;
}

/** Whoever ticks a one-off again may expect all of it once more. */
function oneOffAgainWarning({ row, facts, basis, payment }: CalculatedRow, t: T): string[] {
  if (row.supplementary || row.pal) return [];
  const { paymentDate } = basis;
  const { startYear } = taxYearOf(paymentDate);
  const { byId } = payrolledByRecord(facts.recentPayrolls, startYear, paymentDate);
  return facts.benefits.flatMap((benefit) => {
    const before = byId[benefit._id] ?? 0;
    const isOneOff = benefit.paymentFrequency === "one-time" && isPayrolledBenefitRecord(benefit);
    if (!isOneOff || before === 0) return [];
    const due = lineIn(payment.payroll.payment, benefit)?.period ?? 0;
    return t("warnings.oneOffAgain", {
      name: nameOf(benefit, t),
      due: (due < 0 ? "−" : "") + formatMoney(Math.abs(due)),
      entered: formatMoney(benefit.amount),
      before: formatMoney(before),
    });
  });
}

/** From 2027-28, when others are taxed on them through the payroll. */
function pensionBenefitsWarning({ facts, basis, payment }: CalculatedRow, t: T): string | null {
  if (!isPensionPayee(facts) || !payment.payroll.payment.bik) return null;
  const { startYear } = taxYearOf(basis.paymentDate);
  const last = ordinaryPayrolls(facts).findLast((paid) => isInTaxYear(paid.paymentDate, startYear));
  // Whoever was taxed on them until now has become a pensioner.
  if (last && !last.payment?.bik?.taxablePeriod) return null;
  const isInYear = (from: unknown, to: unknown) =>
    daysAvailable(recordDay(from), recordDay(to), startYear) > 0;
  const hasBenefit =
    // One that is no longer used, and has no last day, was given back at any time.
    facts.companyCars.some(
      (car) =>
        (car.status !== false || car.carAvailTo) && isInYear(car.carAvailFrom, car.carAvailTo),
    ) ||
    facts.companyVans.some(
      (van) => (van.status !== false || van.availTo) && isInYear(van.availFrom, van.availTo),
    ) ||
    [...facts.benefits, ...(facts.unpayrolledMedical ?? [])].some((benefit) => {
      const { from, to } = daysOfRecord(benefit, {});
      return isPayrolledMedical(benefit) && isInYear(from, to);
    });
  return hasBenefit ? t("warnings.pensionBenefits") : null;
}

function medicalUntickedWarning({ row, facts, basis, payment }: CalculatedRow, t: T) {
  if (row.supplementary || row.pal || !payment.payroll.payment.bik) return null;
  // It is never taxed beside a pension.
  if (isPensionPayee(facts)) return null;
  const isCovered = isCoveredOn(basis.paymentDate, facts.unpayrolledMedical ?? []);
  return isCovered ? t("warnings.medicalUnticked") : null;
}

export const benefitWarnings = {
  allowances: { steps: ["review"], textOf: allowancesWarning },
  oneOffAgain: { steps: ["review"], textOf: oneOffAgainWarning },
  medicalUnticked: { steps: ["review"], textOf: medicalUntickedWarning },
  pensionBenefits: { steps: ["review"], textOf: pensionBenefitsWarning },
} satisfies Warnings;
