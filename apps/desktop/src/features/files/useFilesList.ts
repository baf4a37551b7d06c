/*
 * Loads one page of files for the filters in the store and hands a component the rows, the paging
 * and a way to move a file. A request is repeated when the query, the page or the change counter
 * differs. That counter rises after a move, after a finished batch of uploads, or when a caller
 * refreshes. Rows and total are read from the store, so the page is worked out from the total of
 * the latest answer there.
 */
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { COMPANY_DOCUMENTS } from "../../shared/api/services/files.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { optimisticAdjustFileCount } from "../../shared/state/slices/fileFolders.ts";
import {
  fetchFiles,
  moveFileToFolder,
  selectFilesFilters,
} from "../../shared/state/slices/files.ts";
import { ROOT } from "../companyFiles/FolderPath.tsx";
import { texts } from "./texts.ts";
import { isFinished } from "./uploadPlace.ts";

/**
 * Serves both as the request's limit and as the divisor for the last page; the two must agree.
 */
export const FILES_PER_PAGE = 25;

export type FilesList = ReturnType<typeof useFilesList>;

/** Counts the changes that alter the list or a folder's count. A batch of uploads counts once, at its end. */
function useChanges() {
  const [changes, setChanges] = useState(0);
  // With no uploads `every` is true, so an empty list counts as not uploading.
  const isUploading = useAppSelector(
    ({ files }) => !Object.values(files.uploads).every(isFinished),
  );
  const [wasUploading, setWasUploading] = useState(isUploading);
  const refresh = () => setChanges((count) => count + 1);
  // Setting state during render makes React render again at once. The comparison stops that from
  // looping, and only the step from uploading to idle refreshes: three files sent together add
  // one.
  if (wasUploading !== isUploading) {
    setWasUploading(isUploading);
    if (wasUploading) refresh();
  }
  return { changes, refresh };
}

/** The page of files that the store's filters select. */
export function useFilesList() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const filters = useAppSelector(selectFilesFilters);
  const items = useAppSelector((state) => state.files.items);
  const total = useAppSelector((state) => state.files.total);
  const { changes, refresh } = useChanges();

  const search = useSettled(filters.search?.trim() ?? "");
  const { pool, companyId, employeeId } = filters;
  // A search from a company's top level also looks into its folders.
  const folderId = search && filters.folderId === ROOT ? "" : filters.folderId;
  // Order matters: the constants for company documents override the filters, and the settled
  // search and adjusted folder override both.
  const query = {
    ...filters,
    ...(pool === COMPANY_DOCUMENTS.pool && COMPANY_DOCUMENTS),
    search,
    folderId,
  };

  // The query is a new object on each render, so it is compared as text.
  const queryKey = JSON.stringify(query);
  const [turned, setTurned] = useState({ queryKey, page: 1 });
  // A page number holds only for the query it was chosen for; another query starts at page 1.
  if (turned.queryKey !== queryKey) setTurned({ queryKey, page: 1 });
  // With 51 files page 3 exists; once one is gone, 50 files leave two pages and page 3 becomes 2.
  // An empty list still has page 1.
  const page = Math.min(turned.page, Math.max(1, Math.ceil(total / FILES_PER_PAGE)));

  // The first list uses the unadjusted folder, so a search from the top level doesn't count as
  // opening another place.
  const load = useLoad(
    () => dispatch(fetchFiles({ ...query, page, limit: FILES_PER_PAGE })).unwrap(),
    [pool, companyId, employeeId, filters.folderId],
    { view: [queryKey, page, changes] },
  );

  /** Resolves with whether the file is now in the folder. Null is no folder. */
  async function move(fileId: string, target: string | null): Promise<boolean> {
    const source = items.find(({ _id }) => _id === fileId)?.folderId;
    if (source === target) return true;
    // The folder counts change before the server answers; a failure below applies the same
    // adjustment with the folders swapped.
    dispatch(optimisticAdjustFileCount({ previousFolderId: source, newFolderId: target }));
    try {
      await dispatch(moveFileToFolder({ fileId, folderId: target })).unwrap();
    } catch (error) {
      dispatch(optimisticAdjustFileCount({ previousFolderId: target, newFolderId: source }));
      toast.error(serverErrorText(error, t));
      return false;
    }
    toast.success(t("filesModule.table.moved"));
    refresh();
    return true;
  }

  // `load.data` only tells that an answer came; the rows themselves are the store's.
  return {
    /** Undefined until the first answer for the open pool, company, employee and folder. */
    files: load.data && items,
    total,
    page,
    error: load.error,
    isFetching: load.isFetching,
    isSearching: Boolean(search || filters.mime),
    changes,
    refresh,
    move,
    turnTo: (number: number) => setTurned({ queryKey, page: number }),
  };
}
