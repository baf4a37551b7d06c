import type { Topic } from "../../topic.ts";

export const YEAR_END_TOPICS: Topic[] = [];
