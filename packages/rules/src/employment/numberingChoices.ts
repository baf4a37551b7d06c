/** The allowed values and the defaults of the payroll ID numbering settings. */
import type { NumberingFormat, NumberingSettings } from "@quorvex/contracts/payrollIds";

/** In force when neither the company nor its account has settings. */
export const BUILTIN: Readonly<NumberingSettings> = {
  auto: true,
  format: "detected",
  letters: 3,
  digits: 2,
  separator: "",
  prefix: "",
};

export const FORMATS: readonly NumberingFormat[] = ["detected", "numbers", "initials", "custom"];
/** HMRC accepts each of them in a payroll ID. */
export const SEPARATORS: readonly string[] = ["", "-", "/", "."];
export const DIGIT_COUNTS: readonly number[] = [1, 2, 3, 4];
