/*
 * Holds one page of notes with its pagination, and keeps both in step as notes are created, edited
 * and deleted. fetchNotes replaces the page; the other requests change single notes in it, using
 * the note or id that they resolve to. The total is adjusted by hand after a create or delete,
 * because those results carry no pagination.
 */
import type { NewNote, NoteChanges, NoteQuery } from "@quorvex/contracts/api/notes";
import type { SentOnce } from "@quorvex/contracts/api/route";
import type { NoteView } from "@quorvex/contracts/note";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { notesAPI } from "../../api/services/workspace.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { dataOf, dataOfCreate, removeWith, replaceById, upsert, withoutId } from "../lists.ts";

/**
 * Serves as the limit in the state until the first answer brings its own pagination.
 */
export const DEFAULT_NOTES_PAGE_SIZE = 12;

export const fetchNotes = readAction(
  "notes/fetchNotes",
  "slices.notes.listFailed",
  async (query?: NoteQuery) => {
    const { data, pagination } = await notesAPI.list(query);
    return { items: data, pagination };
  },
);
export const fetchNote = asyncAction("notes/fetchNote", "slices.notes.listFailed", (id: string) =>
  dataOf(notesAPI.get(id)),
);
/**
 * The clientId is split off so that it goes with the create request alone. The second argument
 * gives dataOfCreate a way to write the same content to a note whose id is already known, and that
 * update carries no clientId.
 */
export const createNote = asyncAction(
  "notes/createNote",
  "slices.notes.createFailed",
  ({ clientId, ...note }: NewNote & SentOnce) =>
    dataOfCreate(notesAPI.create({ ...note, clientId }), (id) => notesAPI.update(id, note)),
);
export const updateNote = asyncAction(
  "notes/updateNote",
  "slices.notes.updateFailed",
  ({ id, patch }: { id: string; patch: NoteChanges }) => dataOf(notesAPI.update(id, patch)),
);
export const deleteNote = asyncAction(
  "notes/deleteNote",
  "slices.notes.deleteFailed",
  removeWith(notesAPI.delete),
);

const initialState = {
  items: [] as NoteView[],
  pagination: { page: 1, limit: DEFAULT_NOTES_PAGE_SIZE, total: 0, totalPages: 1 },
  loading: idleFlags("list", "create", "update", "delete"),
  error: null as Failure | null,
};

export const notesSlice = createSlice({
  name: "notes",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // Works because fetchNotes names its result fields items and pagination, just as the state
    // does. Renaming either side alone would leave the list stale.
    track(fetchNotes, "list", (state, page) => Object.assign(state, page));
    // None of the four loading flags stands for fetching a single note, hence null.
    track(fetchNote, null, (state, note) => replaceById(state.items, note));
    track(updateNote, "update", (state, note) => replaceById(state.items, note));
    track(createNote, "create", (state, note) => {
      upsert(state.items, note);
      state.pagination.total += 1;
    });
    track(deleteNote, "delete", (state, id) => {
      state.items = withoutId(state.items, id);
      // Stops at zero: a delete at total 1 gives 0, and another at 0 stays at 0 and doesn't become
      // -1.
      state.pagination.total = Math.max(0, state.pagination.total - 1);
    });
  }),
  selectors: {
    selectNotes: (state) => state.items,
    selectNotesPagination: (state) => state.pagination,
    selectNotesLoading: (state) => state.loading,
  },
});

export const { selectNotes, selectNotesPagination, selectNotesLoading } = notesSlice.selectors;
