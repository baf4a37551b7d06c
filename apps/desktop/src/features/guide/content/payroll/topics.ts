import type { Topic } from "../../topic.ts";

export const PAYROLL_TOPICS: Topic[] = [];
