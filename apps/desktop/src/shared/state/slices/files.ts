/*
 * Runs file uploads and keeps the file list, its filters, the storage figures and a progress row
 * for each upload. An upload reports its steps through `uploadProgress`, waits for a turn, gets an
 * address, sends the bytes and confirms them. The row doubles as a permit: if it is gone when the
 * turn comes, the file isn't sent. Confirmed files join the list only if they match the filters,
 * and uploads and deletions both ask for new storage figures after a pause.
 */
import type {
  FileQuery,
  filesApi,
  StorageReport,
  UploadRequest,
} from "@quorvex/contracts/api/files";
import type { StoredFile } from "@quorvex/contracts/file";
import { containsText } from "@quorvex/rules/text/search";
import { createAction, createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { ApiError, type Failure, toFailure } from "../../api/failure.ts";
import { serverErrorText } from "../../api/serverErrorText.ts";
import type { InputOf } from "../../api/service.ts";
import { filesAPI } from "../../api/services/files.ts";
import { DEFAULT_MIME } from "../../api/uploadToR2.ts";
import { langText, sharedT } from "../../i18n/translate.ts";
import { storedToken } from "../../session/storedSession.ts";
import { takingTurns } from "../../turns.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf, findById, type Removal, removeWith, replaceById, withoutId } from "../lists.ts";

export interface UploadRow {
  id: string;
  name: string;
  size: number;
  /** Differs between two uploads if their files lie in different places. */
  place?: string;
  /**
   * Known only once the server has given an address to upload to.
   */
  fileId?: string;
  /** Whole percent of the bytes sent. */
  progress: number;
  /**
   * Runs from left to right up to "done". An upload can become "failed" from any step before that.
   */
  status: "waiting" | "presigning" | "uploading" | "confirming" | "done" | "failed";
  /** In the user's language. */
  error?: string;
}

export interface Upload extends Pick<
  UploadRequest,
  "pool" | "companyId" | "employeeId" | "folderId"
> {
  file: File;
  /** The id of the upload's progress row. */
  tempId?: string;
}

export type FileFilters = Pick<
  FileQuery,
  "pool" | "folderId" | "companyId" | "employeeId" | "ownerId" | "mime" | "search"
>;

type WithId<Fields> = Fields & { id: string };

/**
 * A key to compare places by: pool "pool" with company "c1" and nothing else gives "pool,c1,,". A
 * folder that is null and one that is undefined give the same key.
 */
const placeOf = ({ pool, companyId, employeeId, folderId }: Omit<Upload, "file">) =>
  [pool, companyId, employeeId, folderId].join();

const SAVE_FAILED = "slices.files.saveFailed";
/**
 * Made here without asking the server, in the shape of its failures, so that the usual handling
 * applies.
 */
const SIGNED_OUT: Failure = { statusCode: 401, code: "TOKEN_MISSING", message: "" };

/** For a screen that tells the outcome of its own upload, and removes its row with `clearUpload`. */
export const newUploadId = () => `${Date.now()}-${Math.random().toString(36).slice(2, 6)}`;

/** Creates the row or merges into it. A row needs a name, so an upload can't outlive a sign-out. */
export const uploadProgress = createAction<WithId<Partial<UploadRow>>>("files/uploadProgress");

/**
 * The subject leaves out the folder and the search, so changing those doesn't empty the list while
 * the next page loads.
 */
export const fetchFiles = readAction(
  "files/fetchFiles",
  "slices.files.listFailed",
  async (query: FileQuery | undefined = {}) => {
    const set = Object.entries(query).filter(([, value]) => value !== "");
    const { items, total } = await filesAPI.list(Object.fromEntries(set));
    // Picks these two by name because the handler merges the page into the state. Any other key of
    // the answer would land there too.
    return { items, total };
  },
  (query) => ({ subject: [query?.pool, query?.companyId, query?.employeeId].join() }),
);

export const fetchStats = readAction("files/fetchStats", "slices.files.listFailed", () =>
  filesAPI.stats(),
);

const STATS_PAUSE_MS = 400;
/**
 * One timer for the whole module, shared by uploads and deletions, so a mix of both also asks
 * once.
 */
let statsTimer: ReturnType<typeof setTimeout> | undefined;

/** Debounced, because an office's requests are limited: a batch of uploads asks once. */
function refreshStats(dispatch: (action: ReturnType<typeof fetchStats>) => unknown): void {
  // Each call starts the pause afresh. Three files finishing 100 ms apart lead to one request, 400
  // ms after the third.
  clearTimeout(statsTimer);
  // The token is looked up when the timer fires, not when it is set, so a sign-out during the
  // pause sends no request.
  statsTimer = setTimeout(() => storedToken() && dispatch(fetchStats()), STATS_PAUSE_MS);
}

/** An address to upload to is valid for 15 minutes, and on a slow line many files at once all take longer. */
const FILES_AT_ONCE = 4;
/**
 * Each of the two queues has its own limit, so up to 8 files can be under way together.
 */
const inTurn = takingTurns(FILES_AT_ONCE);
/** A ticket waits for its attachments, and they don't wait for a folder of scans. */
const attachmentsInTurn = takingTurns(FILES_AT_ONCE);

/**
 * Sends one file in three steps that depend on each other: the first gives the address and the id,
 * the second uses the address, the third the id. It handles no errors itself; `uploadFile` turns
 * them into a failed row.
 */
async function sendFile(
  { file, ...place }: Omit<Upload, "tempId">,
  report: (row: Partial<UploadRow>) => void,
) {
  const { name, size } = file;
  // A browser leaves `type` blank if it doesn't know the kind of file. The same value goes into
  // the request for the address and into the upload itself, so the two agree.
  const mime = file.type || DEFAULT_MIME;
  report({ status: "presigning" });
  const { fileId, uploadUrl } = await filesAPI.presignUpload({
    ...place,
    originalName: name,
    mime,
    size,
  });
  report({ fileId, status: "uploading" });
  await filesAPI.uploadToR2(uploadUrl, file, {
    mime,
    onProgress: (progress) => report({ progress }),
  });
  // Sets 100 outright, so the row is full even if the last progress report came earlier.
  report({ status: "confirming", progress: 100 });
  // Must come after the bytes have been sent. The stored file comes from this answer, and that is
  // what the list takes in.
  const confirmed = await filesAPI.confirmUpload({ fileId });
  report({ status: "done" });
  return confirmed.file;
}

export const uploadFile = asyncAction(
  "files/uploadFile",
  "slices.files.uploadError",
  async ({ tempId, ...upload }: Upload, { dispatch, getState }) => {
    // A caller who wants to follow the row passes its own id; otherwise one is made here.
    const id = tempId ?? newUploadId();
    const report = (row: Partial<UploadRow>) => dispatch(uploadProgress({ ...row, id }));
    const { name, size } = upload.file;
    // Must come before the wait for a turn. This report has the name that creates the row, and the
    // check below takes a missing row for a sign-out.
    report({ name, size, place: placeOf(upload), progress: 0, status: "waiting" });
    try {
      const file = await (upload.pool === "support" ? attachmentsInTurn : inTurn)(() => {
        // A sign-out removes the row. The next person to sign in must not get the file.
        const { uploads } = (getState() as { files: typeof initialState }).files;
        // The state is read when the turn comes, not when the upload was queued. Any removal of
        // the row, by `clearUpload` too, stops a waiting upload here. The failure report that
        // follows has no name and so doesn't bring the row back.
        if (!uploads[id]) throw new ApiError(SIGNED_OUT);
        return sendFile(upload, report);
      });
      refreshStats(dispatch);
      return file;
    } catch (error) {
      const failure = toFailure(error);
      const text = serverErrorText(failure, sharedT(), langText("slices.files.uploadError"));
      // The second try can only go to the top level.
      const isFolderGone = failure.code === "FOLDER_GONE";
      // The row's place is what a later success is matched against. If the folder is gone, it is
      // set to the top level: "pool,c1,,f9" becomes "pool,c1,,". A second try without the folder
      // then finds and clears this row.
      const place = placeOf(isFolderGone ? { ...upload, folderId: undefined } : upload);
      report({ status: "failed", error: text, place });
      // Thrown again so that the action itself fails and its caller hears of it, besides the row.
      throw error;
    }
  },
);

export const deleteFile = asyncAction(
  "files/deleteFile",
  "slices.files.deleteFailed",
  async (removal: Removal, { dispatch }) => {
    // Fails before the figures are asked for again, so a deletion that didn't happen causes no
    // request.
    const id = await removeWith(filesAPI.delete)(removal);
    refreshStats(dispatch);
    return id;
  },
);

/**
 * Returns the name as the server stored it, not as it was typed. Like the three actions after it,
 * it gives `{ id }` and the changed field, the form that `patchItem` merges.
 */
export const renameFile = asyncAction(
  "files/renameFile",
  SAVE_FAILED,
  async ({ id, originalName }: WithId<{ originalName: string }>) => ({
    id,
    originalName: (await filesAPI.rename(id, originalName)).file.originalName,
  }),
);
export const setFileClientVisibility = asyncAction(
  "files/setClientVisibility",
  SAVE_FAILED,
  async ({ id, ...patch }: WithId<InputOf<typeof filesApi.setClientVisibility>>) => ({
    id,
    clientVisibility: (await filesAPI.setClientVisibility(id, patch)).file.clientVisibility,
  }),
);
export const shareFile = asyncAction(
  "files/shareFile",
  SAVE_FAILED,
  async ({ id, targets }: WithId<InputOf<typeof filesApi.share>>) => ({
    id,
    sharedWith: (await filesAPI.share(id, { targets })).sharedWith,
  }),
);
export const unshareFile = asyncAction(
  "files/unshareFile",
  SAVE_FAILED,
  async ({ id, targetId }: WithId<{ targetId: string }>) => ({
    id,
    sharedWith: (await filesAPI.unshare(id, targetId)).sharedWith,
  }),
);
export const moveFileToFolder = asyncAction(
  "files/moveFileToFolder",
  SAVE_FAILED,
  ({ fileId, folderId }: { fileId: string; folderId: string | null }) =>
    dataOf(filesAPI.move(fileId, folderId)),
);

/**
 * The storage figures have their own loading and failure fields, so trouble with them doesn't look
 * like a failed list.
 */
const initialState = {
  items: [] as StoredFile[],
  total: 0,
  stats: null as StorageReport | null,
  statsAt: null as number | null,
  statsFailed: false,
  statsLoading: false,
  loading: false,
  /** Of the list only. A write's failure goes to its caller. */
  error: null as Failure | null,
  uploads: {} as Record<string, UploadRow>,
  filters: { pool: "pool" } as FileFilters,
};

/**
 * A file that isn't in the loaded list is skipped: it isn't added, and `total` stays.
 */
function patchItem(
  { items }: typeof initialState,
  { id, ...patch }: WithId<Partial<StoredFile>>,
): void {
  const item = findById(items, id);
  if (item) Object.assign(item, patch);
}

/** Whether the server would list `file` under these filters. */
export function matchesFilters(file: StoredFile, filters: FileFilters): boolean {
  const { pool, folderId, companyId, employeeId, ownerId, mime = "", search = "" } = filters;
  // Each pair is a filter and the file's own value. A file without a folder counts as "root", so
  // the filter "root" finds the files at the top level.
  const pairs = [
    [pool, file.pool],
    [folderId, file.folderId ?? "root"],
    [companyId, file.company],
    [employeeId, file.employee],
    [ownerId, file.ownerId],
  ];
  // A filter that isn't set lets every file through. `mime` is compared as a prefix, so "image/"
  // takes in "image/png".
  return (
    pairs.every(([wanted, actual]) => !wanted || wanted === actual) &&
    file.mime.startsWith(mime) &&
    containsText(file.originalName, search)
  );
}

export const filesSlice = createSlice({
  name: "files",
  initialState,
  reducers: {
    clearUpload({ uploads }, { payload: id }: PayloadAction<string>) {
      delete uploads[id];
    },
    clearCompletedUploads({ uploads }) {
      for (const { id, status } of Object.values(uploads)) {
        // Rows still waiting or under way must stay, as a waiting upload without its row is
        // stopped.
        if (status === "done" || status === "failed") delete uploads[id];
      }
    },
    setFilter({ filters }, { payload }: PayloadAction<FileFilters>) {
      // Merges, so a filter left out keeps its value. To drop one, pass it as undefined.
      Object.assign(filters, payload);
    },
    resetFilters(state) {
      // Sharing the initial object is fine, since Immer makes a copy when `setFilter` changes it
      // later.
      state.filters = initialState.filters;
    },
  },
  extraReducers: tracking(initialState, (track, builder) => {
    builder.addCase(uploadProgress, ({ uploads }, { payload }) => {
      const { id, name } = payload;
      const row = uploads[id];
      // For a new row the defaults come first, so that the payload overrides them. `name` is
      // repeated at the end because only the variable is known to be defined there.
      if (row) Object.assign(row, payload);
      else if (name !== undefined)
        uploads[id] = { size: 0, progress: 0, status: "waiting", ...payload, name };
    });
    track(fetchFiles, "loading", {
      newSubject: (state) => Object.assign(state, { items: [], total: 0 }),
      done: (state, page) => Object.assign(state, page),
    });
    track(fetchStats, "statsLoading", {
      keepsError: true,
      // `statsAt` is the time of the last success, and a success also clears an earlier failure.
      done: (state, stats) =>
        Object.assign(state, { stats, statsAt: Date.now(), statsFailed: false }),
      // The old figures are kept, so a screen can go on showing them.
      failed: (state) => Object.assign(state, { statsFailed: true }),
    });
    track(uploadFile, null, (state, file, upload) => {
      // A second try has succeeded.
      for (const { id, name, place, status } of Object.values(state.uploads)) {
        // Name and place together identify a retry. A failed file of the same name in another
        // folder keeps its row, and the row of this upload isn't "failed".
        if (status === "failed" && name === upload.file.name && place === placeOf(upload))
          delete state.uploads[id];
      }
      // A file already in the list is replaced and not counted again. One that the filters exclude
      // isn't shown, so `total` must not grow either.
      if (replaceById(state.items, file) || !matchesFilters(file, state.filters)) return;
      state.items.unshift(file);
      state.total += 1;
    });
    track(deleteFile, null, (state, id) => {
      // `total` counts the files under the current filters, so deleting one that isn't loaded
      // leaves it alone.
      if (!findById(state.items, id)) return;
      state.items = withoutId(state.items, id);
      state.total = Math.max(0, state.total - 1);
    });
    track(renameFile, null, patchItem);
    track(setFileClientVisibility, null, patchItem);
    track(shareFile, null, patchItem);
    track(unshareFile, null, patchItem);
  }),
  selectors: {
    selectFilesUploads: (state) => state.uploads,
    selectFilesFilters: (state) => state.filters,
    selectFilesStats: (state) => state.stats,
  },
});

export const { clearUpload, clearCompletedUploads, setFilter, resetFilters } = filesSlice.actions;
/**
 * These take the whole store's state and look for the slice under "files", the same key that
 * `uploadFile` reads.
 */
export const { selectFilesUploads, selectFilesFilters, selectFilesStats } = filesSlice.selectors;

export interface StorageFigure {
  usedBytes: number;
  totalBytes: number;
  /** 0 to 100, also when the quota is exceeded. */
  percent: number;
}

/** Null without a quota, and before the first successful load. */
export function storageFigure(stats: Pick<StorageReport, "quota"> | null): StorageFigure | null {
  // A quota of 0 or less counts as none, which also keeps the division below from dividing by
  // zero.
  if (!stats || stats.quota.bytes <= 0) return null;
  const { used, bytes } = stats.quota;
  // 150 of 200 bytes gives 75, and 300 of 200 gives 100 instead of 150. `usedBytes` isn't capped,
  // and the percentage isn't rounded.
  return { usedBytes: used, totalBytes: bytes, percent: Math.min(100, (used / bytes) * 100) };
}
