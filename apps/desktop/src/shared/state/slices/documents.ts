/*
 * Keeps a library of document summaries and the one document that is open, and offers the requests
 * that read and change them. Each answer goes through `tracking` to a shared library function that
 * puts it into the state. Sharing and moving take a detour through `takeRefiled`, because their
 * answers may name the company and the employee by id only. The PDF download leaves the documents
 * in the state as they are.
 */
import type {
  DocumentCompany,
  DocumentEmployee,
  DocumentInput,
  documentsApi,
  DocumentQuery,
  DocumentSummary,
  DocumentView,
} from "@quorvex/contracts/api/documents";
import type { ShareRecipient } from "@quorvex/contracts/sharing";
import { createSlice } from "@reduxjs/toolkit";
import type { InputOf } from "../../api/service.ts";
import { documentsAPI } from "../../api/services/documents.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import {
  emptyLibrary,
  takeChanged,
  takeCreated,
  takeDeleted,
  takeList,
  takeOpened,
} from "../library.ts";
import { dataOf, findById, removeWith, withExpandedSubject } from "../lists.ts";

const FETCH_FAILED = "slices.documents.fetchFailed";
const SAVE_FAILED = "slices.documents.saveFailed";

export const fetchDocuments = readAction(
  "documents/fetchDocuments",
  FETCH_FAILED,
  (query?: DocumentQuery) => dataOf(documentsAPI.list(query)),
);
/**
 * The id is the subject, so the handler for a new subject can clear the open document when another
 * one is asked for.
 */
export const fetchDocumentById = readAction(
  "documents/fetchDocumentById",
  FETCH_FAILED,
  (id: string) => dataOf(documentsAPI.get(id)),
  (id) => ({ subject: id }),
);
export const createDocument = asyncAction(
  "documents/createDocument",
  SAVE_FAILED,
  (document: DocumentInput) => dataOf(documentsAPI.create(document)),
);
export const updateDocument = asyncAction(
  "documents/updateDocument",
  SAVE_FAILED,
  ({ id, data }: { id: string; data: InputOf<typeof documentsApi.update> }) =>
    dataOf(documentsAPI.update(id, data)),
);
export const cloneDocument = asyncAction("documents/cloneDocument", SAVE_FAILED, (id: string) =>
  dataOf(documentsAPI.clone(id)),
);
/**
 * The action's answer is what `removeWith` gives, and `takeDeleted` works from that.
 */
export const deleteDocument = asyncAction(
  "documents/deleteDocument",
  "slices.documents.deleteFailed",
  removeWith(documentsAPI.delete),
);
/**
 * Takes the finished HTML, not a document's id, so the text needn't be saved first.
 */
export const downloadDocumentPdf = asyncAction(
  "documents/downloadDocumentPdf",
  "slices.documents.pdfFailed",
  (html: string) => documentsAPI.downloadPdf(html),
);
export const shareDocument = asyncAction(
  "documents/shareDocument",
  SAVE_FAILED,
  ({ id, targets }: { id: string; targets: ShareRecipient[] }) =>
    dataOf(documentsAPI.share(id, targets)),
);
export const unshareDocument = asyncAction(
  "documents/unshareDocument",
  SAVE_FAILED,
  ({ id, userId }: { id: string; userId: string }) => dataOf(documentsAPI.unshare(id, userId)),
);
/**
 * `folderId` may be null, for a document that is to lie in no folder.
 */
export const moveDocumentToFolder = asyncAction(
  "documents/moveDocumentToFolder",
  SAVE_FAILED,
  ({ id, folderId }: { id: string; folderId: string | null }) =>
    dataOf(documentsAPI.moveToFolder(id, folderId)),
);

const initialState = emptyLibrary<DocumentSummary>();

/**
 * Stores a document whose `company` and `employee` may be plain id strings. The copy already in
 * the state is handed to `withExpandedSubject`, and the fields it gives are spread last, so they
 * win over those of the answer.
 */
function takeRefiled(
  state: typeof initialState,
  document: DocumentView<DocumentCompany | string, DocumentEmployee | string>,
): void {
  // Looks through the list first and then at the open document, which may be missing from the
  // list. `current` is null while nothing is open, hence the check before it is added.
  const known = findById([...state.items, ...(state.current ? [state.current] : [])], document._id);
  takeChanged(state, { ...document, ...withExpandedSubject(document, known) });
}

export const documentSlice = createSlice({
  name: "documents",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchDocuments, "loading", takeList);
    track(fetchDocumentById, "loading", {
      // Only the open document is cleared. The list stays, as it doesn't depend on which document
      // is open.
      newSubject: (state) => Object.assign(state, { current: null }),
      done: (state, current) => Object.assign(state, { current }),
    });
    track(createDocument, "loading", takeCreated);
    track(cloneDocument, null, takeCreated);
    track(updateDocument, "loading", takeOpened);
    track(deleteDocument, "loading", takeDeleted);
    track(downloadDocumentPdf, "loading");
    track(shareDocument, null, takeRefiled);
    track(unshareDocument, null, takeRefiled);
    track(moveDocumentToFolder, null, takeRefiled);
  }),
});
