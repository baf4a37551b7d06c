import type { Topic } from "../../topic.ts";
import { calendarEvent, calendarReminder } from "./calendar.ts";
import { shareDocument, storeFiles, writeDocument } from "./documents.ts";
import { noteReminder, writeNote } from "./notes.ts";
import { assignTask, taskBoard } from "./tasks.ts";

export const MODULE_TOPICS: Topic[] = [
  writeNote,
  noteReminder,
  assignTask,
  taskBoard,
  writeDocument,
  shareDocument,
  storeFiles,
  calendarEvent,
  calendarReminder,
];
