/*
 * Supplies the documents page with its rows and with the actions that change them. A new scope or
 * folder sends a request and hides the old rows until the reply, while search, type, page and page
 * size only cut the stored list anew through `pageOf`. Scope, layout, type and page size are
 * persisted; folder, search and page start afresh with each mount.
 */
import type { DocumentQuery, LibraryFolderView } from "@quorvex/contracts/api/documents";
import { DOCUMENT_TYPES } from "@quorvex/contracts/document";
import { useRef, useState } from "react";
import type { Failure } from "../../shared/api/failure.ts";
import { usePersistedState } from "../../shared/hooks/usePersistedState.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { documentsQuery } from "../../shared/state/loaders.ts";
import { fetchDocuments } from "../../shared/state/slices/documents.ts";
import { pageOf, type TypeFilter } from "./documentList.ts";

export const PAGE_SIZES = [10, 25, 50, 100];
const DEFAULT_PAGE_SIZE = 10;

/** The store's list. The route's loader has fetched it, so mounting sends nothing. */
function useStoredDocuments() {
  const dispatch = useAppDispatch();
  const { items, error } = useAppSelector((state) => state.documents);
  // Kept here, because the store's `error` also holds the failures of deletions and downloads.
  const [outcome, setOutcome] = useState<{ isCurrent: boolean; failure: Failure | null }>({
    isCurrent: true,
    failure: error,
  });
  // Only the latest request may change `outcome`. If scope A is asked for and then B, a late reply
  // to A finds B's id here and is dropped.
  const newestRequest = useRef("");

  async function reload(query: DocumentQuery): Promise<void> {
    const request = dispatch(fetchDocuments(query));
    newestRequest.current = request.requestId;
    // A dispatched thunk resolves even when it was rejected, so the failure is read from the
    // result and not caught.
    const result = await request;
    if (newestRequest.current !== request.requestId) return;
    const failure = fetchDocuments.rejected.match(result) ? (result.payload ?? null) : null;
    // After a failed `reload` the list stays visible if it was. After a failed `replace` it stays
    // hidden, because the rows in hand belong to the earlier query.
    setOutcome(({ isCurrent }) => ({ isCurrent: isCurrent || !failure, failure }));
  }

  /** Hides the previous list: it must not show under another scope or folder. */
  function replace(query: DocumentQuery): void {
    setOutcome({ isCurrent: false, failure: null });
    void reload(query);
  }

  // Undefined documents mean that none are ready for the present query, unlike an empty array.
  return {
    documents: outcome.isCurrent ? items : undefined,
    failure: outcome.failure,
    reload,
    replace,
  };
}

export type DocumentList = ReturnType<typeof useDocumentList>;

/** What the page lists: a scope or a library folder, filtered and paged here. */
export function useDocumentList() {
  const userType = useUser()?.type ?? "team";
  const stored = useStoredDocuments();
  const [scope, setScope] = usePersistedState("documents.agentViewMode", "me");
  const [layout, setLayout] = usePersistedState<"grid" | "list">("documents.viewMode", "grid");
  const [storedType, setType] = usePersistedState<TypeFilter>("documents.activeFilter", "all");
  const [storedSize, setPageSize] = usePersistedState("documents.pageSize", DEFAULT_PAGE_SIZE);
  const [folder, setFolder] = useState<LibraryFolderView>();
  const [search, setSearch] = useState("");
  // May lie beyond the last page; the `page` returned below is the corrected one from `pageOf`.
  const [wantedPage, setPage] = useState(1);

  // Persisted values are checked before use: an unknown type becomes "all", and a size such as 0
  // or 2.5 becomes 10.
  const type: TypeFilter = DOCUMENT_TYPES.find((known) => known === storedType) ?? "all";
  const pageSize = Number.isInteger(storedSize) && storedSize > 0 ? storedSize : DEFAULT_PAGE_SIZE;
  const shown = pageOf(stored.documents ?? [], { search, type, page: wantedPage, pageSize });
  // No scope with a folder: "personal" leaves out what a member sees only through the folder.
  const queryOf = (open: LibraryFolderView | undefined) =>
    open ? { folderId: open._id } : documentsQuery(userType, scope);

  // Wraps a setter so that it also goes back to page 1, since an old page number has no meaning
  // once the rows or the page size differ.
  const fromFirstPage =
    <Value>(set: (value: Value) => void) =>
    (value: Value) => {
      set(value);
      setPage(1);
    };

  return {
    ...shown,
    documents: stored.documents,
    failure: stored.failure,
    isOwner: userType !== "team",
    scope,
    folder,
    layout,
    type,
    pageSize,
    search,
    setLayout,
    setPage,
    setSearch: fromFirstPage<string>(setSearch),
    setType: fromFirstPage<TypeFilter>(setType),
    setPageSize: fromFirstPage<number>(setPageSize),
    setScope: fromFirstPage((next: string) => {
      setScope(next);
      // Uses `next`, because `scope` keeps its old value until the next render.
      stored.replace(documentsQuery(userType, next));
    }),
    openFolder: fromFirstPage((next: LibraryFolderView | undefined) => {
      // Undefined closes the folder, and `queryOf` then asks for the current scope again.
      setFolder(next);
      setSearch("");
      stored.replace(queryOf(next));
    }),
    // Repeats the present query and, unlike `replace`, keeps the rows in view meanwhile.
    reload: () => stored.reload(queryOf(folder)),
  };
}
