/*
 * Gathers the topics of two sibling files into one ordered array of six.
 */
import type { Topic } from "../../topic.ts";
import { bureau, dashboard, employer } from "./firstDay.ts";
import { agent, company, midYear } from "./setUp.ts";

/**
 * The entries mix both imports: company, agent and midYear from setUp.ts sit between employer and
 * dashboard from firstDay.ts, so joining two per-file lists would not give this order.
 */
export const GETTING_STARTED_TOPICS: Topic[] = [
  bureau,
  employer,
  company,
  agent,
  midYear,
  dashboard,
];
