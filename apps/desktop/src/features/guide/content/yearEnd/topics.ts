/*
 * Gathers the year-end topics into one list, whose order carries over into GUIDE_TOPICS.
 */
import type { Topic } from "../../topic.ts";
import { closeScheme, giveP60, sendFinal } from "./closingTheYear.ts";
import { payArrears, startNewYear } from "./newYear.ts";

export const YEAR_END_TOPICS: Topic[] = [sendFinal, giveP60, startNewYear, payArrears, closeScheme];
