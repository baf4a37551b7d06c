/** The signed-in person's private notes. */
import type { NoteReminder, NoteStatus, NoteView } from "../note.ts";
import type { Deletion, PagedList, Subject, Template } from "../workspace.ts";
import { type MaybeRepeated, route, type SentOnce, type Success } from "./route.ts";

/** A field that is left out stays as it is; null clears it or switches it off. */
export interface NoteChanges extends Partial<Subject> {
  title?: string;
  type?: Template;
  description?: string;
  status?: NoteStatus;
  /** A date without a zone is London time. */
  reminder?: NoteReminder | null;
}

export interface NewNote extends NoteChanges {
  title: string;
}

export interface NoteQuery {
  page?: number;
  /** 12 by default, at most 100. */
  limit?: number;
  status?: NoteStatus;
  type?: Template;
  companyId?: string;
  /** Only together with `companyId`. */
  employeeId?: string;
  search?: string;
}

type OneNote = Success<NoteView>;

export const notesApi = {
  list: route("GET", "/notes").typed<{ query: NoteQuery; response: PagedList<NoteView> }>(),
  get: route("GET", "/notes/:id").typed<{ response: OneNote }>(),
  create: route("POST", "/notes").typed<{
    body: NewNote & SentOnce;
    response: OneNote & MaybeRepeated;
  }>(),
  update: route("PATCH", "/notes/:id").typed<{ body: NoteChanges; response: OneNote }>(),
  remove: route("DELETE", "/notes/:id").typed<Deletion>(),
};
