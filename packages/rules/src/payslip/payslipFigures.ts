/** What a payslip shows. The view on screen and the stored HTML are both drawn from it. */
import { toYmd } from "../calendar/days.ts";
import { payrollPeriodLabel } from "../calendar/periodLabels.ts";
import { blocksOf } from "../ni/letterBlocks.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";
import { benefitsOf, paymentLines, withoutZeros } from "./paymentLines.ts";
import { sumPounds, toPenny } from "../money/pounds.ts";
import { dayText, isAmount, rangeText } from "./payslipFormats.ts";
import type { PayslipLabel } from "./payslipLabels.ts";
import type { PayslipLine, PayslipPayroll, PayslipPerson, PayslipSource } from "./payslipSource.ts";

/**
 * In memory only, and rebuilt from the stored payroll on each call. A figure that the payroll
 * lacks stays undefined instead of turning into 0, so that the reader can tell "missing" from
 * "nothing".
 */
export interface PayslipFigures {
  /** Texts are empty if they are missing. */
  employer: string;
  name: string;
  period: string;
  /**
   * Rows in the order in which they are shown. The niLetter row is absent if no NI applies.
   */
  details: { label: PayslipLabel; text: string }[];
  payments: PayslipLine[];
  /** The days in which the hours were worked; empty if that was the pay period. */
  hoursPeriod: string;
  /**
   * A positive amount lowers the pay. A tax refund stands here too, as a negative amount.
   */
  deductions: PayslipLine[];
  employerLines: PayslipLine[];
  yearToDate: PayslipLine[];
  /** Signed. Gross pay less the deductions plus these lines is the net pay. */
  adjustments: PayslipLine[];
  /** The signed sum of those lines. */
  totalAdjustments: number;
  /** The total that the FPS reports; 0 if the payment has no adjustments of its own. */
  dednsFromNetPay: number;
  gross: number | undefined;
  /**
   * The sum of the deduction lines, or the stored total if none of them is above 0.
   */
  totalDeductions: number | undefined;
  net: number | undefined;
}

/**
 * A code that can't be normalised is shown just as it is stored, without a suffix.
 */
function taxCodeText({ payment }: PayslipPayroll, person: PayslipPerson): string {
  // With || an empty code on the payment also falls back to the person's code; ?? would stop at
  // the empty text.
  const raw = payment?.taxCode || person.taxCode || "";
  const normalised = normaliseTaxCode(raw);
  if (!normalised.ok) return raw;
  const { code, basisNonCumulative } = normalised;
  // The payment's own flag wins over the basis read from the code, even when it is false. The
  // basis from the code counts only if the payment has no flag.
  if (!(payment?.basisNonCumulative ?? basisNonCumulative)) return code;
  // A payment with a week number gets W1 and any other gets M1, so 1257L in week 5 reads "1257L
  // W1".
  return `${code} ${payment?.weekNo ? "W1" : "M1"}`;
}

function detailsOf(payroll: PayslipPayroll, person: PayslipPerson): PayslipFigures["details"] {
  const { payment, NIlettersAndValues: ni } = payroll;
  // Without a payment date this stays falsy, and dayText, which splits a text, is not called.
  const paidOn = toYmd(payment?.paymentDate);
  const texts: [PayslipLabel, string | null | undefined][] = [
    ["payrollId", person.payrollId || payment?.payIdSent || payment?.payIdForYear],
    ["jobTitle", person.jobTitle],
    ["niNumber", person.nicNumber],
    ["niLetter", ni?.niLetter || person.nicCategory],
    ["taxCode", taxCodeText(payroll, person)],
    ["paymentDate", paidOn && dayText(paidOn)],
    ["paymentMethod", ""],
  ];
  // Null and undefined both become "", which the HTML draws as a dash.
  return texts.map(([label, text]) => ({ label, text: text ?? "" }));
}

/**
 * Tax, NI and pension keep their lines even without an amount. The loans and the prior-year tax
 * pass through withoutZeros. A pension of 0 turns into null, which means that it doesn't apply.
 */
function deductionLines({
  deductions = {},
  payment,
  NIlettersAndValues: ni,
}: PayslipPayroll): PayslipLine[] {
  // A payment with occPenInd set shows 0, whatever NI is stored. Otherwise a stored deduction
  // wins, even one of 0, and the NI letter's figure only fills a gap.
  const employeeNi = payment?.occPenInd ? 0 : (deductions.nino ?? ni?.empeeContribnsInPd);
  // The sign picks the label below: -40 becomes a taxRefund line of -40, and 0 or a missing amount
  // stays incomeTax.
  const incomeTax = deductions.incomeTax ?? payment?.taxDeducted;
  return [
    { label: (incomeTax ?? 0) < 0 ? "taxRefund" : "incomeTax", amount: incomeTax },
    { label: "employeeNi", amount: employeeNi },
    { label: "pension", amount: deductions.pension || null },
    ...withoutZeros([
      { label: "studentLoan", amount: deductions.studentLoan },
      { label: "pgLoan", amount: deductions.pgLoan },
      { label: "priorYearTax", amount: deductions.priorYearTax },
    ]),
  ];
}

function yearToDateLines({
  figuresToDate: ytd = {},
  NIlettersAndValues: ni,
}: PayslipPayroll): PayslipLine[] {
  // Both kinds of pension contribution count, and a missing one counts as 0. The sum is rounded to
  // the penny below, and a sum of 0 becomes null.
  const pension = (ytd.empeePenContribnsPaidYTD ?? 0) + (ytd.empeePenContribnsNotPaidYTD ?? 0);
  return [
    { label: "taxablePay", amount: ytd.taxablePay },
    { label: "incomeTax", amount: ytd.totalTax },
    { label: "niEarnings", amount: ni?.grossEarningsForNICsYTD },
    { label: "employeeNi", amount: ni?.empeeContribnsYTD },
    { label: "employerNi", amount: ni?.totalEmpNICYTD },
    { label: "pension", amount: toPenny(pension) || null },
    ...withoutZeros([
      { label: "studentLoan", amount: ytd.studentLoansTD },
      { label: "pgLoan", amount: ytd.postgradLoansTD },
      { label: "sspPeriod", amount: ytd.sspYTD },
      { label: "smpPeriod", amount: ytd.smpYTD },
      { label: "sapPeriod", amount: ytd.sapYTD },
      { label: "sncpPeriod", amount: ytd.sncpYTD },
      { label: "shPPPeriod", amount: ytd.shPPYTD },
      { label: "spbpPeriod", amount: ytd.spbpYTD },
      { label: "sppPeriod", amount: ytd.sppYTD },
    ]),
  ];
}

/**
 * Turns the payment's own adjustments into signed lines: nonTaxOrNIC amounts keep their sign,
 * while fromNetPay and payrollGiving are stored as positive deductions and are negated. A
 * fromNetPay amount of 10 becomes -10.
 */
function ownAdjustments({ payment }: PayslipPayroll): PayslipLine[] {
  const { nonTaxOrNIC = [], fromNetPay = [], payrollGiving = 0 } = payment?.adjustments ?? {};
  const label = "adjustments" as const;
  return withoutZeros([
    ...nonTaxOrNIC.map((line) => ({ label, ownLabel: line.label, amount: line.amount })),
    ...fromNetPay.map((line) => ({ label, ownLabel: line.label, amount: -line.amount })),
    { label: "payrollGiving", amount: -payrollGiving },
  ]);
}

type Totals = Pick<PayslipFigures, "gross" | "totalDeductions" | "net">;

/** Everything that leads from the gross pay less the deductions to the net pay. */
function adjustmentLines(
  payroll: PayslipPayroll,
  own: readonly PayslipLine[],
  { gross, totalDeductions, net }: Totals,
): PayslipLine[] {
  // Benefits in kind are negated because they are part of the gross pay but are not paid out as
  // money.
  const lines = withoutZeros([
    { label: "arrears", amount: payroll.payment?.closedYearArrears?.amount },
    { label: "benefitsNotPaid", amount: -benefitsOf(payroll).inKind },
    ...own,
  ]);
  // The remainder below needs all three totals. If one is missing, only the known lines are
  // returned.
  if (!isAmount(gross) || !isAmount(totalDeductions) || !isAmount(net)) return lines;
  // Payrolls of earlier releases may lack the lines behind their net pay.
  const named = lines.map(({ amount }) => -(amount ?? 0));
  // What the known lines leave unexplained. With gross 2000, deductions 400, net 1590 and one line
  // of -20, it is 1590 - 2000 + 400 + 20 = 10, and 2000 - 400 - 20 + 10 gives 1590 again.
  const other = sumPounds([net, -gross, totalDeductions, ...named]);
  return withoutZeros([...lines, { label: "otherAdjustments", amount: other }]);
}

/**
 * Adds up the lines that are shown, so that the total agrees with them: tax of 200, NI of 100.50
 * and a null pension give 300.50.
 */
function totalDeductionsOf(
  lines: readonly PayslipLine[],
  payroll: PayslipPayroll,
): number | undefined {
  const amounts = lines.map(({ amount }) => amount).filter(isAmount);
  // With no amount above 0, as when figures are missing or there is only a refund, the stored
  // total is used. This test also ensures that the reduce below, which has no start value, gets at
  // least one amount.
  if (!amounts.some((amount) => amount > 0)) return payroll.totalDeductions;
  return toPenny(amounts.reduce((sum, amount) => sum + amount));
}

/** Empty if some of the hours are for other days: an earlier payment had too few or too many. */
function hoursPeriodText({ hoursPeriod, paidHours = [] }: PayslipPayroll["payment"] = {}): string {
  // The first entry is not tested. Any later one whose hours are not 0, negative hours included,
  // clears the text.
  const isForOthers = paidHours.slice(1).some(({ hours }) => hours !== 0);
  return hoursPeriod && !isForOthers ? rangeText(hoursPeriod) : "";
}

/**
 * The order of the steps matters: the total needs the deduction lines, and the adjustments need
 * the totals to find their remainder.
 */
export function payslipFigures(
  { payroll, employee, company }: PayslipSource,
  language = "en",
): PayslipFigures {
  // A person passed beside the payroll wins over the one stored in it. The empty object lets the
  // fallbacks below work when there is neither.
  const person = employee ?? payroll._employee ?? {};
  const { payment } = payroll;
  const deductions = deductionLines(payroll);
  const ownLines = ownAdjustments(payroll);
  // The same object feeds the adjustments and the result, so the lines lead to exactly the net pay
  // that is shown.
  const totals: Totals = {
    gross: payroll.grossSalary,
    totalDeductions: totalDeductionsOf(deductions, payroll),
    net: payroll.netSalary,
  };
  const adjustments = adjustmentLines(payroll, ownLines, totals);
  // Without pay liable to NICs in the tax year so far, the stored letter was never used, and no FPS names it.
  const hasNi = payment?.niLiable !== false || blocksOf(payroll).length > 0;
  // Hides just the letter and the NI earnings. The lines with NI amounts stay, both for this
  // payment and for the year to date.
  const isShown = ({ label }: { label: PayslipLabel }) =>
    hasNi || (label !== "niLetter" && label !== "niEarnings");
  return {
    employer: company?.companyName ?? "",
    name:
      `${person.firstName ?? ""} ${person.lastName ?? ""}`.trim() || (payroll.employeeName ?? ""),
    period: payrollPeriodLabel(payroll, language) || (payment?.payFreq ?? ""),
    details: detailsOf(payroll, person).filter(isShown),
    payments: paymentLines(payroll),
    hoursPeriod: hoursPeriodText(payment),
    deductions,
    employerLines: [
      { label: "employerNi", amount: payroll.employerNIC },
      { label: "employerPension", amount: payroll.employerPension || null },
    ],
    yearToDate: yearToDateLines(payroll).filter(isShown),
    adjustments,
    totalAdjustments: sumPounds(adjustments.map(({ amount }) => amount)),
    dednsFromNetPay: ownLines.length > 0 ? (payment?.dednsFromNetPay ?? 0) : 0,
    ...totals,
  };
}
