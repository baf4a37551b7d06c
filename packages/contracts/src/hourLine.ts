/** The hours breakdown of a payment: what was worked at which rate, and the amounts beside it. */

/** Hours at a rate. */
export type HoursKind = "normal" | "overtime" | "holiday";

/** An amount without hours. */
export type AmountKind = "rolledUpHoliday" | "bonus" | "commission";

export type HourLineKind = HoursKind | AmountKind;

export interface HourLine {
  kind: HourLineKind;
  /** The pay code or label of the source, shown beside the kind. */
  code?: string;
  /**
   * Only lines of hours have hours, a rate in pounds an hour and a multiplier. Overtime of which an hours file has only the pay
   * has none of them.
   */
  hours?: number | null;
  rate?: number | null;
  /** A number or a fraction ("4/3"), kept as it was given; 1 when there is none. */
  multiplier?: number | string | null;
  /** Pounds. */
  amount: number;
  /** The hours import that the line came from, if it isn't the payment's `timesheetImportId`. */
  importId?: string | undefined;
}
