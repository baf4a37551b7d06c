import type { Topic } from "../../topic.ts";
import { fixRejected, recoverStuck } from "./failures.ts";
import { correctMistake, sendFps, sendLate } from "./fps.ts";
import { payHmrc, sendEps } from "./monthly.ts";

export const SUBMISSION_TOPICS: Topic[] = [
  sendFps,
  fixRejected,
  recoverStuck,
  sendLate,
  correctMistake,
  sendEps,
  payHmrc,
];
