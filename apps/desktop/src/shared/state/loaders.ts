/** Route loaders: they fill the store before their page renders. */
import type { DocumentQuery } from "@quorvex/contracts/api/documents";
import { loadUserFromStorage, type SignedInUser } from "../session/storedSession.ts";
import { getItem } from "../storage.ts";
import { fetchDocuments } from "./slices/documents.ts";
import { fetchMyModules } from "./slices/modules.ts";
import { DEFAULT_NOTES_PAGE_SIZE, fetchNotes } from "./slices/notes.ts";
import { store } from "./store.ts";

/** True only for a module that is known to be off: a failed list doesn't lock the person out. */
export async function moduleTurnedOff(moduleKey: string): Promise<boolean> {
  const { myModules, myModulesLoaded } = store.getState().modules;
  const entries = myModulesLoaded
    ? myModules
    : await store
        .dispatch(fetchMyModules())
        .unwrap()
        .catch(() => null);
  return (
    entries !== null &&
    !entries.some(({ module, isActive }) => isActive && module.key === moduleKey)
  );
}

/** Loaders run before the route guards, so they check the sign-in themselves. */
async function userOfModule(moduleKey: string): Promise<SignedInUser | null> {
  const user = loadUserFromStorage()?.user;
  return user && !user.mustChangePassword && !(await moduleTurnedOff(moduleKey)) ? user : null;
}

export function storedNotesPageSize(): number {
  const size = getItem("notes.pageSize");
  const isValid = typeof size === "number" && Number.isInteger(size) && size >= 1 && size <= 100;
  return isValid ? size : DEFAULT_NOTES_PAGE_SIZE;
}

export async function notesLoader(): Promise<null> {
  if (await userOfModule("note")) {
    await store.dispatch(fetchNotes({ page: 1, limit: storedNotesPageSize(), search: "" }));
  }
  return null;
}

/** `viewMode` is "all", "me" or an owner's id. A team member only ever sees their own documents. */
export function documentsQuery(userType: SignedInUser["type"], viewMode: unknown): DocumentQuery {
  if (userType === "team" || typeof viewMode !== "string" || viewMode === "me")
    return { scope: "personal" };
  return viewMode === "all" ? { scope: "tenant-all" } : { ownerId: viewMode };
}

export async function documentsLoader(): Promise<null> {
  const user = await userOfModule("document");
  if (user)
    await store.dispatch(
      fetchDocuments(documentsQuery(user.type, getItem("documents.agentViewMode"))),
    );
  return null;
}
