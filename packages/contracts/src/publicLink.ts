/** Protected links: addresses on the document site that open after a second factor is answered. */
import type { P45Data } from "./p45.ts";
import type { P60Data } from "./p60.ts";

export const LINK_KINDS = ["payslip", "p45", "p60", "document", "file", "payrun"] as const;
export type PublicLinkKind = (typeof LINK_KINDS)[number];

/** The type under which the document site must open a link. */
const VIEW_TYPES = [
  "payslip",
  "p45",
  "p60",
  "contract",
  "offer",
  "invoice",
  "document",
  "file",
] as const;
export type ViewType = (typeof VIEW_TYPES)[number];

export const LINK_CHANNELS = ["email", "whatsapp", "copyLink"] as const;
export type LinkChannel = (typeof LINK_CHANNELS)[number];

export const COMPANY_FACTORS = ["companyNumber", "utr", "code"] as const;
export type CompanyFactor = (typeof COMPANY_FACTORS)[number];
export type FactorType = "employee" | CompanyFactor;

export type EmployeeMethod = "ni" | "dob";
export type UnlockMethod = EmployeeMethod | CompanyFactor;

/** What the sender chooses for a company's document. An employee's document takes no choice. */
export interface LinkProtection {
  type: CompanyFactor;
  /** The access code as typed; only for "code". */
  code?: string;
}

export type ProtectionOptions =
  | { mode: "employee"; methods: EmployeeMethod[] }
  | { mode: "company"; options: CompanyFactor[] };

/** The cookie that carries a render grant to the document site's print page. */
export const RENDER_COOKIE = "qv_render";

export const DOWNLOAD_FORMATS = ["pdf", "docx", "html"] as const;
export type DownloadFormat = (typeof DOWNLOAD_FORMATS)[number];

/** The part of a `PublicDocument` that depends on the link's kind. */
export type PublicContent = { title: string; pdfUrl: null } & (
  | { type: ViewType; format: "html"; content: string }
  | { type: "p45"; format: "p45-data"; content: null; data: P45Data }
  | { type: "p60"; format: "p60-data"; content: null; data: P60Data }
  | { type: "file"; format: "file"; content: null; mime: string; size: number }
);

/** A document as the site receives it after the link was unlocked. */
export type PublicDocument = PublicContent & {
  /** The link's id, never the resource's. */
  id: string;
  company: { name: string; logoUrl: string };
  sharedAt: string;
  sharedByName: string;
  expiresAt: null;
  /** Includes this view. */
  viewCount: number;
  watermark: null;
};

/** A P45 or P60 for the print page. `id` is the snapshot's. */
export type RenderDocument = { id: string; title: string; company: { name: string } } & (
  | { type: "p45"; data: P45Data }
  | { type: "p60"; data: P60Data }
);
