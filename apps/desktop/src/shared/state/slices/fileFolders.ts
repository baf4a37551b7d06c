/** The file folders of the open level. */
import type { fileFoldersApi, FolderLevel } from "@quorvex/contracts/api/files";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { fileFoldersAPI } from "../../api/services/files.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf, findById, type Removal, removeWith, upsert, withoutId } from "../lists.ts";

/**
 * Stands for the top level, which has no folder and so no id of its own.
 */
const ROOT = "root";
const SAVE_FAILED = "slices.folders.saveFailed";

/**
 * The subject is the pool and the company, without the folder. Opening another folder of the same
 * pool and company is thus no new subject. Missing parts stay blank: a query with only the pool
 * "pool" gives "pool,".
 */
export const fetchFileFolders = readAction(
  "fileFolders/fetchFileFolders",
  "slices.folders.listFailed",
  (query?: InputOf<typeof fileFoldersApi.list>) => dataOf(fileFoldersAPI.list(query)),
  (query) => ({ subject: [query?.pool, query?.company].join() }),
);
export const createFileFolder = asyncAction(
  "fileFolders/createFileFolder",
  SAVE_FAILED,
  (folder: InputOf<typeof fileFoldersApi.create>) => dataOf(fileFoldersAPI.create(folder)),
);
export const updateFileFolder = asyncAction(
  "fileFolders/updateFileFolder",
  SAVE_FAILED,
  ({ id, ...changes }: { id: string } & InputOf<typeof fileFoldersApi.update>) =>
    dataOf(fileFoldersAPI.update(id, changes)),
);
/**
 * Wraps the id in an object, which the handler below takes apart again.
 */
export const deleteFileFolder = asyncAction(
  "fileFolders/deleteFileFolder",
  "slices.folders.deleteFailed",
  async (removal: Removal) => ({ id: await removeWith(fileFoldersAPI.delete)(removal) }),
);

const initialState = {
  items: [] as FolderLevel["folders"],
  breadcrumb: [] as FolderLevel["breadcrumb"],
  /** The folder whose level is loaded. */
  currentFolderId: ROOT,
  loading: false,
  error: null as Failure | null,
};

/**
 * A side that is null or missing matches no folder, so a move from or to the top level changes one
 * count only.
 */
interface FileMove {
  previousFolderId?: string | null;
  newFolderId?: string | null;
}

export const fileFoldersSlice = createSlice({
  name: "fileFolders",
  initialState,
  reducers: {
    /** Counts a move before the server has answered. Dispatch the reverse if the move fails. */
    optimisticAdjustFileCount({ items }, { payload }: PayloadAction<FileMove>) {
      // With counts of 3 and 0, moving a file from the first folder to the second gives 2 and 1.
      // If both ids are the same folder, it gains one and loses one. Folders outside the open
      // level are skipped, and a count stops at 0.
      for (const folder of items) {
        if (folder._id === payload.newFolderId) folder.fileCount += 1;
        if (folder._id === payload.previousFolderId)
          folder.fileCount = Math.max(0, folder.fileCount - 1);
      }
    },
  },
  extraReducers: tracking(initialState, (track) => {
    track(fetchFileFolders, "loading", {
      // Goes back to the top level until the answer arrives, so that folders of another company
      // don't stay on screen.
      newSubject: (state) =>
        Object.assign(state, { items: [], breadcrumb: [], currentFolderId: ROOT }),
      done(state, { folders, breadcrumb }) {
        state.items = folders;
        state.breadcrumb = breadcrumb;
        // The last entry of the breadcrumb is the open folder. An empty breadcrumb means the top
        // level.
        state.currentFolderId = breadcrumb.at(-1)?._id ?? ROOT;
      },
    });
    // The answer is given a `subfolderCount` of 0, because a folder just created has nothing in it
    // yet.
    track(createFileFolder, null, (state, folder) =>
      upsert(state.items, { ...folder, subfolderCount: 0 }),
    );
    // Merged into the row, so fields that the answer lacks are kept. For a folder that isn't
    // loaded, the merge goes into a throwaway object.
    track(updateFileFolder, null, (state, folder) =>
      Object.assign(findById(state.items, folder._id) ?? {}, folder),
    );
    track(deleteFileFolder, null, (state, { id }) => {
      state.items = withoutId(state.items, id);
      // The open folder itself may be the one deleted, and its id must not remain as the current
      // one.
      if (state.currentFolderId === id) state.currentFolderId = ROOT;
    });
  }),
});

export const { optimisticAdjustFileCount } = fileFoldersSlice.actions;
