import type { Topic } from "../../topic.ts";

export const STATUTORY_PAY_TOPICS: Topic[] = [];
