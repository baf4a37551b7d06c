/*
 * Connects the note handlers to the routes of the shared contract under `/notes`; the contract's
 * types bind each handler to its route.
 */
import { notesApi } from "@quorvex/contracts/api/notes";
import { featureRouter } from "../../platform/requests/routes.ts";
import { createNote, deleteNote, getNote, listNotes, updateNote } from "./noteController.ts";

export const noteRoutes = featureRouter("/notes");
noteRoutes.serve(notesApi.list, listNotes);
noteRoutes.serve(notesApi.get, getNote);
noteRoutes.serve(notesApi.create, createNote);
noteRoutes.serve(notesApi.update, updateNote);
noteRoutes.serve(notesApi.remove, deleteNote);
