/** The document library's folders. */
import type { libraryFoldersApi, LibraryFolderView } from "@quorvex/contracts/api/documents";
import type { ShareRecipient } from "@quorvex/contracts/sharing";
import { createSlice } from "@reduxjs/toolkit";
import type { InputOf } from "../../api/service.ts";
import { foldersAPI } from "../../api/services/documents.ts";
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
import { dataOf, removeWith } from "../lists.ts";

/**
 * Takes its shape from the contract's create route, so a field added there reaches createFolder
 * and, as an optional one, updateFolder.
 */
type FolderInput = InputOf<typeof libraryFoldersApi.create>;

const LIST_FAILED = "slices.folders.listFailed";
const SAVE_FAILED = "slices.folders.saveFailed";

/**
 * The query is optional: a dispatch without an argument passes undefined on to the list call.
 */
export const fetchFolders = readAction(
  "folders/fetchFolders",
  LIST_FAILED,
  (query?: InputOf<typeof libraryFoldersApi.list>) => dataOf(foldersAPI.list(query)),
);
export const fetchFolderById = readAction("folders/fetchFolderById", LIST_FAILED, (id: string) =>
  dataOf(foldersAPI.get(id)),
);
export const createFolder = asyncAction(
  "folders/createFolder",
  SAVE_FAILED,
  (folder: FolderInput) => dataOf(foldersAPI.create(folder)),
);
/**
 * Partial lets a caller send just the fields that change, such as a new name. The id travels
 * beside the data and not within it.
 */
export const updateFolder = asyncAction(
  "folders/updateFolder",
  SAVE_FAILED,
  ({ id, data }: { id: string; data: Partial<FolderInput> }) => dataOf(foldersAPI.update(id, data)),
);
export const deleteFolder = asyncAction(
  "folders/deleteFolder",
  "slices.folders.deleteFailed",
  removeWith(foldersAPI.delete),
);
/**
 * Takes a list of recipients in one request, while unshareFolder names a single user, so taking a
 * folder back from three people needs three dispatches.
 */
export const shareFolder = asyncAction(
  "folders/shareFolder",
  SAVE_FAILED,
  ({ id, targets }: { id: string; targets: ShareRecipient[] }) =>
    dataOf(foldersAPI.share(id, targets)),
);
export const unshareFolder = asyncAction(
  "folders/unshareFolder",
  SAVE_FAILED,
  ({ id, userId }: { id: string; userId: string }) => dataOf(foldersAPI.unshare(id, userId)),
);

/**
 * The same object goes to createSlice and to tracking, so keep both uses on one constant.
 */
const initialState = emptyLibrary<LibraryFolderView>();

export const foldersSlice = createSlice({
  name: "folders",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchFolders, "loading", takeList);
    track(fetchFolderById, "loading", takeOpened);
    track(createFolder, "loading", takeCreated);
    track(deleteFolder, "loading", takeDeleted);
    // These three pass null where the others name the loading flag, so an edit or a change of
    // sharing raises no flag of this slice. Their answers all go through takeChanged, so each
    // request has to resolve to a value that it accepts.
    track(updateFolder, null, takeChanged);
    track(shareFolder, null, takeChanged);
    track(unshareFolder, null, takeChanged);
  }),
});
