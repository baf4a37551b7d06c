/** A problem with a value that will be sent to HMRC. Appears in save refusals and in FPS validation results. */
import type { Refusal } from "./refusal.ts";

export interface DataProblem extends Refusal {
  field: string;
  cat: "data";
  /** The Turkish and the English text joined by " / ". */
  message: string;
  /** The value at fault, where the message quotes it. */
  value?: string;
}
