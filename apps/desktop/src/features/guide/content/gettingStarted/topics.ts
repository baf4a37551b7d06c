import type { Topic } from "../../topic.ts";

export const GETTING_STARTED_TOPICS: Topic[] = [];
