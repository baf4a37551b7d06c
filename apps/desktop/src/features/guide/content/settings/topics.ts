import type { Topic } from "../../topic.ts";
import { calculators, support } from "./help.ts";
import { mail, modules, team } from "./office.ts";
import { transfers } from "./transfers.ts";

export const SETTINGS_TOPICS: Topic[] = [team, mail, modules, transfers, calculators, support];
