/** HTML business documents, written in the desktop's editor, and their library folders. */
import type { CopiedFrom, MarkedForClients, Owned, UserShare } from "./sharing.ts";

export const DOCUMENT_TYPES = ["offer", "invoice", "contract", "report", "other"] as const;
export type DocumentType = (typeof DOCUMENT_TYPES)[number];

export const DOCUMENT_STATUSES = ["draft", "finalized", "archived"] as const;
export type DocumentStatus = (typeof DOCUMENT_STATUSES)[number];

/** The longest title of a document and name of a folder in a request. Older records can hold longer ones. */
export const DOCUMENT_LIMITS = { title: 500, name: 200 } as const;

/** The editor's own state. The server stores it without reading it. */
export interface EditorMeta {
  cardType?: string | null;
  selectedCompanyId?: string | null;
}

export interface BusinessDocument<Id = string, Time = string>
  extends Owned<Id, Time>, MarkedForClients<Id, Time> {
  title: string;
  type: DocumentType;
  status: DocumentStatus;
  /** Always sanitised before it is stored. */
  html: string;
  /** The start of `html` as plain text, at most 200 characters. */
  preview: string;
  company?: Id | null;
  companyName?: string;
  /** Only together with the employee's company. */
  employee?: Id | null;
  employeeName?: string;
  sharedWith: UserShare<Id, Time>[];
  /**
   * Set with `clientVisibility`. Marks without it are from earlier releases, whose phone app showed no documents:
   * nobody noticed when such a document was then written for somebody else.
   */
  inPhoneApp?: boolean;
  folderId?: Id | null;
  /** Only older records have a count here: views are counted on the protected link. */
  viewCount: number;
  editorMeta: EditorMeta;
  copiedFrom?: CopiedFrom<Id>;
}

export interface LibraryFolder<Id = string, Time = string> extends Owned<Id, Time> {
  name: string;
  /** Any text; the desktop offers blue, emerald, amber, purple, rose and gray. */
  color: string;
  sharedWith: UserShare<Id, Time>[];
}
