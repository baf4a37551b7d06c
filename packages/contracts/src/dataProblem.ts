/** What is wrong with a stored or typed value that HMRC is to receive, as save refusals and FPS results carry it. */
import type { Refusal } from "./refusal.ts";

export interface DataProblem extends Refusal {
  field: string;
  cat: "data";
  /** The Turkish and the English text joined by " / ". */
  message: string;
  /** The value at fault, where the message quotes it. */
  value?: string;
}
