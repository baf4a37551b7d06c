/*
 * Gathers the settings guide topics from three files into one list.
 */
import type { Topic } from "../../topic.ts";
import { calculators, support } from "./help.ts";
import { appearance, mail, modules, password, team } from "./office.ts";
import { transfers } from "./transfers.ts";

/**
 * Array order, not import order, sets the sequence.
 */
export const SETTINGS_TOPICS: Topic[] = [
  team,
  password,
  mail,
  modules,
  appearance,
  transfers,
  calculators,
  support,
];
