import type { Topic } from "../../topic.ts";
import { writeNote } from "./notes.ts";

export const MODULE_TOPICS: Topic[] = [writeNote];
