/** The EPS settings of one tax year as the form holds them, and as they are saved. */
import type { EpsSettingsChanges } from "@quorvex/contracts/api/eps";
import type { RtiSettings } from "@quorvex/contracts/company";
import type { EpsFigures, StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonthStart } from "@quorvex/rules/calendar/taxCalendar";
import { firstDayPaidNext } from "@quorvex/rules/rti/epsCalendar";
import { changesWith } from "@quorvex/rules/rti/paymentState";
import { SMALL_EMPLOYER_MAX_NICS, statutoryTypesOf } from "@quorvex/rules/rti/statutoryRecovery";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { parseNumber } from "@quorvex/ui/parsing.ts";

/**
 * Both the highest allowance accepted and the one assumed when none is saved.
 */
const FULL_ALLOWANCE = 15_000;

interface YearFields {
  ser: boolean;
  bfPaid: Partial<Record<StatutoryType, number | null>>;
  bfPayBill: number | null;
  /**
   * Null means unanswered and 0 means that nothing was set off, so the two must not be merged.
   */
  bfCis: number | null;
  bfEa: boolean;
  bfLevy: boolean;
}

export interface SettingsDraft extends YearFields {
  levyLiable: boolean;
  /**
   * Kept as typed, so that an invalid entry stays visible; typedAllowance reads it.
   */
  levyAllowance: string;
  annualPayMonth: string;
  payeFreq: "monthly" | "quarterly";
  holder: string;
  accountNo: string;
  sortCode: string;
  bsRef: string;
}

/**
 * Whether "quarterly" would hold only from the next quarter. Until the first payment for a payday here was due, the choice says how
 * HMRC is paid already.
 */
export function quarterlyWaits(
  saved: RtiSettings,
  figures: Pick<EpsFigures, "y" | "payrollMonths"> | undefined,
  today: Day,
): boolean {
  const paidNext = firstDayPaidNext(today);
  // A payroll month counts once it began before the first day that the next payment covers.
  // Without figures this is undefined, which the return turns into false.
  const hasPaid = figures?.payrollMonths.some(
    (month) => taxMonthStart(figures.y, month) < paidNext,
  );
  return Boolean(hasPaid) && changesWith("quarterly", saved, today).some((from) => from > today);
}

type PreviousYear = Pick<EpsFigures, "y" | "prevYearComplete" | "prevYearNics">;

/** Null if not all contributions of the year before are known. */
function nicsBefore(year: number, figures: PreviousYear | undefined): number | null {
  // Figures of a different year count as unknown, so they can't decide this year's relief.
  return figures?.y === year && figures.prevYearComplete ? figures.prevYearNics : null;
}

/**
 * The fields that belong to one year. The others keep their unsaved values when the year changes. Until the year's relief is
 * saved, last year's contributions answer for it.
 */
export function yearFieldsOf(saved: RtiSettings, year: number, figures?: PreviousYear): YearFields {
  const {
    paid = {},
    payBill = null,
    cisSetOff = null,
    eaClaimed,
    levyReported,
  } = saved.epsBroughtForward?.[year] ?? {};
  // A saved answer wins, even a refusal. Unknown contributions become Infinity, which never passes
  // the limit, so the box stays unticked. Amounts of 0 are shown as empty fields, except for the
  // CIS set-off, where 0 is an answer.
  return {
    ser:
      saved.serByYear?.[year]?.eligible ??
      (nicsBefore(year, figures) ?? Infinity) <= SMALL_EMPLOYER_MAX_NICS,
    bfPaid: Object.fromEntries(statutoryTypesOf(year).map((type) => [type, paid[type] || null])),
    bfPayBill: payBill || null,
    bfCis: cisSetOff,
    bfEa: eaClaimed === true,
    bfLevy: levyReported === true,
  };
}

export function draftOf(saved: RtiSettings, year: number, figures?: PreviousYear): SettingsDraft {
  const {
    holder = "",
    accountNo = "",
    sortCode = "",
    buildingSocRef: bsRef = "",
  } = saved.bankAccount ?? {};
  // Any frequency other than "quarterly", including none, is shown as monthly.
  return {
    ...yearFieldsOf(saved, year, figures),
    levyLiable: saved.levy?.liable === true,
    levyAllowance: String(saved.levy?.annualAllowance ?? FULL_ALLOWANCE),
    annualPayMonth: String(saved.annualScheme?.payMonth ?? ""),
    payeFreq: saved.payePaymentFrequency === "quarterly" ? "quarterly" : "monthly",
    holder,
    accountNo,
    sortCode,
    bsRef,
  };
}

/**
 * Fields that draftOver treats as one value: a change to one brings all four from the user's
 * draft.
 */
const BANK_ACCOUNT = ["holder", "accountNo", "sortCode", "bsRef"] as const;

/** The user's changes to the loaded settings, laid over the stored ones, which a colleague may have changed. */
export function draftOver(
  stored: RtiSettings,
  draft: SettingsDraft,
  loaded: SettingsDraft,
  year: number,
  figures?: PreviousYear,
): SettingsDraft {
  const fresh = draftOf(stored, year, figures);
  // Statutory pay is an object of its own, so it is taken out here and compared type by type
  // below. Otherwise editing one type would overwrite a colleague's amounts for the others.
  const { bfPaid: _bfPaid, ...changes } = changedValues(draft, loaded, [BANK_ACCOUNT]);
  return {
    ...fresh,
    ...changes,
    bfPaid: { ...fresh.bfPaid, ...changedValues(draft.bfPaid, loaded.bfPaid) },
  };
}

/**
 * Null for an empty, unreadable or out-of-range entry; 0 and 15,000 are both valid.
 */
function typedAllowance({ levyAllowance }: SettingsDraft): number | null {
  const read = parseNumber(levyAllowance, 0);
  if (!read.ok || read.value === null) return null;
  return read.value >= 0 && read.value <= FULL_ALLOWANCE ? read.value : null;
}

function bankAccountOf(draft: SettingsDraft): RtiSettings["bankAccount"] {
  // Spaces and hyphens are dropped, so "12-34-56" is saved as "123456".
  const digits = (typed: string) => typed.replaceAll(/[\s-]/gu, "");
  const account = {
    holder: draft.holder.trim(),
    accountNo: digits(draft.accountNo),
    sortCode: digits(draft.sortCode),
  };
  const buildingSocRef = draft.bsRef.trim();
  // A reference alone still gives an account, which lets settingsProblem report the missing rest.
  // With all four fields blank the result is null, meaning no account.
  if (buildingSocRef) return { ...account, buildingSocRef };
  return Object.values(account).some(Boolean) ? account : null;
}

export function settingsProblem(
  draft: SettingsDraft,
): "levyAllowanceInvalid" | "bankIncomplete" | null {
  // The allowance matters only to an employer who is liable, so a hidden invalid entry doesn't
  // block saving. The bank account must be blank or have holder, number and sort code; their
  // lengths aren't checked here.
  if (draft.levyLiable && typedAllowance(draft) === null) return "levyAllowanceInvalid";
  const account = bankAccountOf(draft);
  return account && !(account.holder && account.accountNo && account.sortCode)
    ? "bankIncomplete"
    : null;
}

/**
 * Expects a draft that already rests on the saved settings, as draftOver gives, since every field
 * is written and not just the edited ones. An invalid allowance isn't reported but replaced by the
 * saved one, or by 15,000, so settingsProblem has to be asked first.
 */
export function settingsChanges(
  draft: SettingsDraft,
  saved: RtiSettings,
  year: number,
  figures?: PreviousYear,
): EpsSettingsChanges {
  const previousYearNics = nicsBefore(year, figures);
  // Each type that exists in this year gets a number, so a cleared field is saved as 0.
  const paid = Object.fromEntries(
    statutoryTypesOf(year).map((type) => [type, draft.bfPaid[type] ?? 0]),
  );
  // Other years are copied from the saved settings, while this year's entries are built anew from
  // the draft. The contributions are stored with the relief only if they are known.
  return {
    serByYear: {
      ...saved.serByYear,
      [year]: {
        eligible: draft.ser,
        source: "declared",
        ...(previousYearNics !== null && { previousYearNics }),
      },
    },
    levy: {
      liable: draft.levyLiable,
      annualAllowance: typedAllowance(draft) ?? saved.levy?.annualAllowance ?? FULL_ALLOWANCE,
    },
    annualScheme: draft.annualPayMonth ? { payMonth: Number(draft.annualPayMonth) } : null,
    payePaymentFrequency: draft.payeFreq,
    bankAccount: bankAccountOf(draft),
    epsBroughtForward: {
      ...saved.epsBroughtForward,
      [year]: {
        paid,
        payBill: draft.bfPayBill ?? 0,
        // 0 is an answer.
        cisSetOff: draft.bfCis,
        eaClaimed: draft.bfEa,
        levyReported: draft.bfLevy,
      },
    },
  };
}
