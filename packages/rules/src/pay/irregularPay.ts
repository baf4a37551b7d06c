/** The earnings period of an irregular (IR) or one-off (IO) payment, which has no schedule to tell it. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, nextDay, toYmd } from "../calendar/days.ts";
import { normaliseFreq, type PeriodOptions } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { type EmployeeWithOpening, lastPaidWithOpening } from "../employment/openingYtd.ts";
import {
  earningsPeriodFor,
  irregularPeriodProblem,
  MAX_IRREGULAR_DAYS,
  type IrregularPeriodProblem,
} from "../ni/earningsPeriod.ts";
import {
  lastPaymentBefore,
  type PaidPayment,
  paidPeriodOf,
  paymentDayOf,
  priorPeriodEnd,
} from "./periodCoverage.ts";

/** What was typed on the payroll: the days that an IR payment covers, or those of the one-off job. */
export interface EnteredDates {
  from?: unknown;
  to?: unknown;
}

export interface PreviousPayment {
  lastPayDay: Day | null;
  /** The end of that payment's own period; only irregular payments have one that can pass the payday. */
  lastPeriodEnd: Day | null;
}

export interface IrregularPaymentFacts extends Partial<PreviousPayment> {
  freq: unknown;
  payDay: Day;
  employee?: { dateStarted?: unknown } | null;
  entered?: EnteredDates | null;
}

export interface IrregularPeriod {
  earningsPeriod: EarningsPeriod | null;
  periodOpts: PeriodOptions;
  from: Day | null;
  to: Day | null;
  problem: "" | IrregularPeriodProblem | "IO_ENDS_AFTER_PAYDAY";
}
