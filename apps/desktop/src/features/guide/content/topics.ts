import type { Topic } from "../topic.ts";
import { EMPLOYEE_TOPICS } from "./employees/topics.ts";
import { GETTING_STARTED_TOPICS } from "./gettingStarted/topics.ts";
import { MODULE_TOPICS } from "./modules/topics.ts";
import { PAYROLL_TOPICS } from "./payroll/topics.ts";
import { SETTINGS_TOPICS } from "./settings/topics.ts";
import { STATUTORY_PAY_TOPICS } from "./statutoryPay/topics.ts";
import { SUBMISSION_TOPICS } from "./submissions/topics.ts";
import { YEAR_END_TOPICS } from "./yearEnd/topics.ts";

/** In the order of every list of topics. */
export const GUIDE_TOPICS: Topic[] = [
  ...GETTING_STARTED_TOPICS,
  ...EMPLOYEE_TOPICS,
  ...PAYROLL_TOPICS,
  ...STATUTORY_PAY_TOPICS,
  ...SUBMISSION_TOPICS,
  ...YEAR_END_TOPICS,
  ...SETTINGS_TOPICS,
  ...MODULE_TOPICS,
];
