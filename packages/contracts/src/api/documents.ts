/** Documents, their library folders, and printing the desktop's HTML to PDF. */
import type {
  BusinessDocument,
  DocumentStatus,
  DocumentType,
  EditorMeta,
  LibraryFolder,
} from "../document.ts";
import type { ClientVisibility, ShareRecipient } from "../sharing.ts";
import { type FileResponse, type LoadedDigest, route, type Success, wholePage } from "./route.ts";

/** Set when the viewer is not the owner and sees the record through a share. */
export interface SharedBy {
  sharedBy?: string;
  sharedByName?: string;
}

export interface DocumentCompany {
  _id: string;
  companyName?: string;
}

export interface DocumentEmployee {
  _id: string;
  firstName?: string;
  lastName?: string;
}

/** A document in a response. Most routes expand `company` and `employee`; some leave them as ids. */
export interface DocumentView<Company = DocumentCompany, Employee = DocumentEmployee>
  extends Omit<BusinessDocument, "company" | "employee">, SharedBy {
  company?: Company | null;
  companyName: string;
  employee?: Employee | null;
  /** In a list, `sharedWith` has only the first 20. */
  sharedWithCount: number;
  shareSource?: "direct" | "folder";
}

/** A document in the list, which carries no content: read it with `documentsApi.get`. */
export type DocumentSummary = Omit<DocumentView, "html" | "editorMeta">;

/** "tenant-all" is for account owners only. */
export type DocumentScope = "tenant-all" | "shared" | "own" | "personal" | "all";

export interface DocumentQuery {
  scope?: DocumentScope;
  /** For account owners: only this user's documents. */
  ownerId?: string;
  type?: DocumentType;
  status?: DocumentStatus;
  company?: string;
  folderId?: string;
  onlyMine?: boolean;
}

export interface DocumentInput {
  title: string;
  type?: DocumentType;
  status?: DocumentStatus;
  html?: string;
  company?: string | null;
  employee?: string | null;
  editorMeta?: EditorMeta | null;
}

/** The office's own firm, as its letters name it. Team members may not see the company itself. */
export interface LetterSender {
  companyName?: string;
  companyFullAddress?: string;
  companyCity?: string;
  companyPostcode?: string;
  companyTelephone?: string;
  companyEmail?: string;
}

export const documentsApi = {
  sender: route("GET", "/documents/sender").typed<{ response: Success<LetterSender> }>(),
  list: route("GET", "/documents").typed<{
    query: DocumentQuery;
    response: Success<DocumentSummary[]>;
  }>(),
  get: route("GET", "/documents/:id").typed<{ response: Success<DocumentView> }>(),
  create: route("POST", "/documents", wholePage("html")).typed<{
    body: DocumentInput;
    response: Success<DocumentView>;
  }>(),
  /**
   * `loadedDigest` is that of the HTML as it was loaded. With `asksAboutReader`, a new text is refused with HAS_READER
   * if somebody outside the office can read the document, and goes on being able to. Another company or employee
   * revokes its protected links.
   */
  update: route("PUT", "/documents/:id", wholePage("html")).typed<{
    body: Partial<DocumentInput> & LoadedDigest & { asksAboutReader?: boolean };
    response: Success<DocumentView>;
  }>(),
  remove: route("DELETE", "/documents/:id").typed<{
    body: { reason?: string };
    response: { success: true; message: string };
  }>(),
  /** The response has a `message` when nobody was added. */
  share: route("POST", "/documents/:id/share").typed<{
    body: { targets: ShareRecipient[] };
    response: Success<DocumentView<DocumentCompany, string>> & { message?: string };
  }>(),
  unshare: route("DELETE", "/documents/:id/share/:userId").typed<{
    response: Success<DocumentView<string, string>>;
  }>(),
  moveToFolder: route("PATCH", "/documents/:id/folder").typed<{
    body: { folderId?: string | null };
    response: Success<DocumentView<string, string>>;
  }>(),
  clone: route("POST", "/documents/:id/clone").typed<{ response: Success<DocumentView> }>(),
  setClientVisibility: route("PUT", "/documents/:id/client-visibility").typed<{
    body: Partial<ClientVisibility>;
    response: { success: true; document: { _id: string; clientVisibility: ClientVisibility } };
  }>(),
};

export interface LibraryFolderView extends LibraryFolder, SharedBy {
  /** Includes documents that the viewer may not read. */
  documentCount: number;
  /** In a list, `sharedWith` has only the first 20. */
  sharedWithCount: number;
}

export const libraryFoldersApi = {
  list: route("GET", "/folders").typed<{
    query: { scope?: "own" | "shared" | "all" };
    response: Success<LibraryFolderView[]>;
  }>(),
  get: route("GET", "/folders/:id").typed<{ response: Success<LibraryFolderView> }>(),
  create: route("POST", "/folders").typed<{
    body: { name: string; color?: string };
    response: Success<LibraryFolderView>;
  }>(),
  update: route("PUT", "/folders/:id").typed<{
    body: { name?: string; color?: string };
    response: Success<LibraryFolderView>;
  }>(),
  remove: route("DELETE", "/folders/:id").typed<{
    body: { reason?: string };
    response: { success: true; message: string; detachedDocuments: number };
  }>(),
  /** The response has a `message` when nobody was added. */
  share: route("POST", "/folders/:id/share").typed<{
    body: { targets: ShareRecipient[] };
    response: Success<LibraryFolderView> & { message?: string };
  }>(),
  unshare: route("DELETE", "/folders/:id/share/:userId").typed<{
    response: Success<LibraryFolderView>;
  }>(),
};

export const pdfApi = {
  /** Apart from HTML_TOO_COMPLEX and HTML_SANITIZE_BUSY, its failures have the body `{ error }`. */
  download: route("POST", "/pdfdownload", wholePage("html")).reading<{
    body: { html: string };
    response: FileResponse;
  }>(),
};
