import type { Topic } from "../../topic.ts";

export const SUBMISSION_TOPICS: Topic[] = [];
