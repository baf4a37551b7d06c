import type { Topic } from "../../topic.ts";

export const SETTINGS_TOPICS: Topic[] = [];
