/**
 * Validates an Employer Payment Summary before it is sent. Catches what HMRC would reject, with codes that a
 * clerk can act on, and adds our own policies where HMRC has no rule. All findings are collected.
 */
import type { EpsCheck, EpsFinding } from "@quorvex/contracts/eps";
import { toYmd } from "../calendar/days.ts";
import { SUPPORTED_TAX_YEARS, taxMonthStart } from "../calendar/taxCalendar.ts";
import { cisEntered, cisErrors } from "./cisSuffered.ts";
import { taxYearStartOf } from "./epsCalendar.ts";
import {
  type EpsMonthFacts,
  type EpsToCheck,
  inactivityError,
  lateMonth,
  noPaymentError,
  recentStatutoryPay,
  recovers,
  reportedMonthError,
  resolvedDates,
} from "./epsMonths.ts";
import { collapseSpaces } from "./fieldText.ts";
import { rtiAccountText, toAscii } from "./rtiText.ts";
import { stateAidErrors } from "./stateAid.ts";
import { NI_BEREAVEMENT_FROM } from "./statutoryRecovery.ts";

/** What the company, its payrolls and the year's other submissions say. */
export interface EpsContext extends EpsMonthFacts {
  limitedCompany: boolean;
  /** The company's normalised UTR, whether or not its check digit fits. */
  cotaxRef: string;
  /** Months whose payrolls HMRC has not accepted, up to the EPS's own and of the whole year. */
  unsentPayrollMonths: readonly number[];
  unsentPayrollMonthsYear: readonly number[];
  eaClaimed: boolean;
  eaSingleDirector: boolean;
  finalFpsSent: boolean;
  ceasedFpsSent: boolean;
  finalEpsSent: boolean;
  ceasedEpsSent: boolean;
  spbpNorthernIreland: boolean;
  /** Statutory pay of a case that began in the tax year before is recovered as a small employer's. */
  serEarlierCase: boolean;
}

const MAX_HOLDER = 28;
const MAX_BUILDING_SOCIETY_REF = 18;

function isEmpty(eps: EpsToCheck): boolean {
  const reported = [eps.noPayment, eps.inactivity, eps.empAllce, eps.levy, eps.account];
  return !(
    reported.some(Boolean) ||
    recovers(eps) ||
    cisEntered(eps.cisSuffered) ||
    eps.final?.forYear ||
    eps.final?.schemeCeased
  );
}

/** Checks the bank account for HMRC's repayments. Returns each error code with whether it applies. */
export function accountErrors(account: EpsToCheck["account"]): [string, boolean][] {
  if (!account) return [];
  const holder = rtiAccountText(account.holder);
  const reference = collapseSpaces(toAscii(account.buildingSocRef));
  // Without such a character it would be another reference.
  const isAltered = rtiAccountText(reference) !== reference;
  return [
    ["EPS_ACCOUNT_NO", !/^\d{8}$/u.test(account.accountNo)],
    ["EPS_ACCOUNT_SORTCODE", !/^\d{6}$/u.test(account.sortCode)],
    ["EPS_ACCOUNT_HOLDER", holder === "" || holder.length > MAX_HOLDER],
    ["EPS_ACCOUNT_BUILDING_SOC", isAltered || reference.length > MAX_BUILDING_SOCIETY_REF],
  ];
}

function finalErrors(eps: EpsToCheck, context: EpsContext): [string, boolean][] {
  if (!eps.final?.forYear && !eps.final?.schemeCeased) return [];
  const { forYear, schemeCeased, dateCeased = "" } = eps.final;
  const ceasedOn = toYmd(dateCeased);
  const unsent =
    context.unsentPayrollMonths.includes(12) || context.unsentPayrollMonthsYear.length > 0;
  return [
    ["EPS_FINAL_NOT_MONTH12", forYear && eps.taxMonth !== 12],
    ["EPS_FINAL_TOO_EARLY", forYear && context.today < taxMonthStart(eps.y, 12)],
    ["EPS_FINAL_UNSENT_FPS", forYear && unsent],
    ["EPS_FINAL_FPS_ALREADY", context.finalFpsSent || context.ceasedFpsSent],
    ["EPS_FINAL_EPS_ALREADY", context.finalEpsSent || context.ceasedEpsSent],
    // HMRC's rule 7876.
    ["EPS_FINAL_CEASED_FUTURE", schemeCeased && dateCeased > context.today],
    [
      "EPS_FINAL_CEASED_YEAR",
      schemeCeased &&
        ceasedOn !== null &&
        ceasedOn <= context.today &&
        taxYearStartOf(ceasedOn) !== eps.y,
    ],
  ];
}

function applying(rules: readonly [string, boolean][]): EpsFinding[] {
  return rules.flatMap(([code, applies]) => (applies ? [{ code }] : []));
}

function found(...findings: (EpsFinding | null)[]): EpsFinding[] {
  return findings.filter((finding) => finding !== null);
}

function warningsOf(eps: EpsToCheck, context: EpsContext): EpsFinding[] {
  const claims = eps.empAllce === "yes";
  const spbpNI = context.spbpNorthernIreland && (eps.recoverable?.recovered.spbp ?? 0) > 0;
  const months = [...context.unsentPayrollMonths];
  return [
    ...applying([
      ["EPS_INACT_STATUTORY", Boolean(eps.inactivity) && recentStatutoryPay(eps, context)],
      ["EPS_EA_SINGLE_DIRECTOR", claims && context.eaSingleDirector],
      ["EPS_SER_EARLIER_CASE", recovers(eps) && context.serEarlierCase],
      ["EPS_SPBP_NI", spbpNI && eps.y >= NI_BEREAVEMENT_FROM],
      ["EPS_SPBP_NI_2025", spbpNI && eps.y < NI_BEREAVEMENT_FROM],
    ]),
    // The figures come from accepted payrolls only.
    ...(months.length > 0 ? [{ code: "EPS_PAYROLLS_NOT_ACCEPTED", months }] : []),
  ];
}

/** All errors and warnings of one EPS, and its months resolved to dates. */
export function checkEps(eps: EpsToCheck, context: EpsContext): EpsCheck {
  if (!SUPPORTED_TAX_YEARS.includes(eps.y)) {
    return { ok: false, errors: [{ code: "EPS_TAXYEAR_UNSUPPORTED" }], warnings: [], resolved: {} };
  }
  const { today } = context;
  const monthError = reportedMonthError(eps, today);
  const errors = [
    ...found(monthError),
    ...applying([["EPS_EMPTY", isEmpty(eps)]]),
    ...found(noPaymentError(eps, context), inactivityError(eps, context)),
    ...applying([["EPS_EA_ALREADY", eps.empAllce === "yes" && context.eaClaimed]]),
    ...applying(stateAidErrors(eps)),
    ...cisErrors(eps.cisSuffered, context).map((code) => ({ code })),
    ...applying([...accountErrors(eps.account), ...finalErrors(eps, context)]),
  ];
  const late = monthError === null ? lateMonth(eps, today) : null;
  const warnings = [...found(late), ...warningsOf(eps, context)];
  return { ok: errors.length === 0, errors, warnings, resolved: resolvedDates(eps, today) };
}
