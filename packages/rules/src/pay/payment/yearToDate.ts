/** The tax year to date after a payment. */
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import { taxYearFromStart } from "../../calendar/taxCalendar.ts";
import { addPounds, poundsOf } from "../../money/pounds.ts";
import { pensionYtd } from "../../pensions/pensionRelief.ts";
import { NI_BEREAVEMENT_FROM } from "../../rti/statutoryRecovery.ts";
import { LEAVE_TYPES, STAT_TYPES } from "../../statutory/leaveTypes.ts";
import type { WorkedPayment } from "./workedPayment.ts";

type Addition = Partial<Record<keyof FiguresToDate, number>>;

/** Which total a leave's pay is added to. */
function leaveField({ setup }: WorkedPayment, field: keyof FiguresToDate): keyof FiguresToDate {
  const isNorthernIrish = setup.facts.statutoryParentalBereavementPay?.northernIreland === true;
  const isApart = isNorthernIrish && setup.period.taxYearStart >= NI_BEREAVEMENT_FROM;
  return field === "spbpYTD" && isApart ? "spbpNIREYTD" : field;
}

function statutoryAdditions(worked: WorkedPayment): Addition {
  const { leave, sick } = worked.absence;
  const added: Addition = {};
  if (sick) added.sspYTD = poundsOf(sick.sspPence);
  if (leave) {
    for (const { ytd, period } of LEAVE_TYPES)
      added[leaveField(worked, ytd)] = leave.periods[period];
  }
  // HMRC pays back what the year to date holds.
  for (const { type, payday, pence } of worked.absence.overpaidLeave) {
    const field = leaveField(worked, STAT_TYPES[type].ytd);
    if (payday >= taxYearFromStart(worked.setup.period.taxYearStart).start)
      added[field] = addPounds(added[field], -poundsOf(pence));
  }
  return added;
}

const STATUTORY_TOTALS = [
  "smpYTD",
  "sppYTD",
  "sapYTD",
  "shPPYTD",
  "spbpYTD",
  "sncpYTD",
  "sspYTD",
  "spbpNIREYTD",
] as const satisfies readonly (keyof FiguresToDate)[];

/** What the FPS reports of benefits taxed in the payment. */
export function benefitsTaxed({ benefits }: WorkedPayment): number {
  return benefits.bik ? benefits.bik.total.period : benefits.totals.nonCash;
}

/** A total that the FPS doesn't report is left out, for a stored 0 would be reported as 0.00. */
export function yearToDate(worked: WorkedPayment): FiguresToDate {
  const { setup, taxable, tax, loans, pension } = worked;
  const prior = setup.prior?.figuresToDate;
  const toDate: FiguresToDate = {
    taxablePay: addPounds(prior?.taxablePay, taxable),
    totalTax: addPounds(prior?.totalTax, tax.tax),
  };
  const studentLoans = addPounds(prior?.studentLoansTD, loans.studentLoan);
  if (loans.plan !== "" || studentLoans > 0) toDate.studentLoansTD = studentLoans;
  const postgradLoans = addPounds(prior?.postgradLoansTD, loans.pgLoan);
  if (loans.hasPostgraduateLoan || postgradLoans > 0) toDate.postgradLoansTD = postgradLoans;

  const benefits = addPounds(prior?.benefitsTaxedViaPayrollYTD, benefitsTaxed(worked));
  // Once reported, the total is reported for the rest of the tax year, even at 0.
  if (benefits > 0 || prior?.benefitsTaxedViaPayrollYTD !== undefined) {
    toDate.benefitsTaxedViaPayrollYTD = benefits;
  }
  const { paidYTD, notPaidYTD } = pensionYtd({
    prior: setup.prior,
    paid: pension.employee?.paid,
    notPaid: pension.employee?.notPaid,
  });
  if (paidYTD !== undefined) toDate.empeePenContribnsPaidYTD = paidYTD;
  if (notPaidYTD !== undefined) toDate.empeePenContribnsNotPaidYTD = notPaidYTD;

  const added = statutoryAdditions(worked);
  for (const field of STATUTORY_TOTALS) {
    const before = prior?.[field] ?? 0;
    const total = Math.max(0, addPounds(before, added[field]));
    // Leave pay that was reported and isn't due any more has to be reported as 0.
    if (total > 0 || before > 0) toDate[field] = total;
  }
  return toDate;
}

/** Once Northern Ireland's bereavement pay was paid, every FPS of the year carries its details. */
export function bereavementDetails({ setup, absence }: WorkedPayment): PayrollPayment["spbpNIRE"] {
  const { prior, facts } = setup;
  const before = prior && "spbpNIRE" in prior.payment ? prior.payment.spbpNIRE : undefined;
  const isPaidNow = (absence.leave?.types.spbp.pence ?? 0) > 0;
  if (before && !isPaidNow) return before;
  const record = facts.statutoryParentalBereavementPay;
  return {
    miscarriage: record?.miscarriage === true ? "yes" : "no",
    workplacePostcode: record?.workplacePostcodeNI,
  };
}
