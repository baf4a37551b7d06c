import type { Topic } from "../../topic.ts";

export const EMPLOYEE_TOPICS: Topic[] = [];
