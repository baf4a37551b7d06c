/** The tax-year documents that operators edit. A year's active document replaces its built-in rates. */
import { route, type Success } from "../route.ts";

export const CONFIG_STATUS = { DRAFT: "draft", ACTIVE: "active", ARCHIVED: "archived" } as const;
export type ConfigStatus = (typeof CONFIG_STATUS)[keyof typeof CONFIG_STATUS];

export const TAX_YEAR_LABEL = /^\d\d-\d\d$/u;

export const RATE_BLOCKS = [
  "constants",
  "nic",
  "taxBands",
  "statutory",
  "studentLoan",
  "pensionLimits",
] as const;
export type RateBlockName = (typeof RATE_BLOCKS)[number];

/** Stored as it was sent: the shape changes between years, and a draft may be incomplete. */
export type RateBlock = Record<string, unknown>;

export interface TaxYearContent extends Record<RateBlockName, RateBlock> {
  taxYear: string;
  effectiveFrom: string | null;
  effectiveTo: string | null;
  rtiNamespaceVersion: number;
  fpsSchemaVersion: string;
}

export type TaxYearChanges = Partial<TaxYearContent & { note: string }>;

export interface TaxYearView extends TaxYearContent {
  _id: string;
  id: string;
  status: ConfigStatus;
  note: string;
  /** 1, plus the number of times that this document was published. */
  version: number;
  createdBy: string | null;
  updatedBy: string | null;
  publishedBy: string | null;
  publishedAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export type ComparedValue = string | number | boolean | null;

export interface ConfigChange {
  /** Dotted, such as "nic.employee.primaryThreshold". */
  path: string;
  from: ComparedValue;
  to: ComparedValue;
  kind: "added" | "removed" | "changed";
}

/** Pounds a year; null where the document lacks what the figure needs. */
export interface SampleRow {
  gross: number;
  taxablePay: number | null;
  incomeTax: number | null;
  scotlandTax: number | null;
  employeeNI: number | null;
  employerNI: number | null;
  net: number | null;
}

export interface SamplePayslips {
  assumptions: {
    region: string;
    scotlandIncluded: boolean;
    niCategory: string;
    basis: string;
    paTaperFrom: number;
    note: string;
  };
  rows: SampleRow[];
}

export type BaselineMode = "replace" | "previous-year" | "first";

export type SchemaVersions = Pick<TaxYearContent, "rtiNamespaceVersion" | "fpsSchemaVersion">;

export interface TaxYearPreview {
  config: TaxYearContent & Pick<TaxYearView, "status" | "version">;
  baseline: Pick<TaxYearView, "taxYear" | "status" | "version"> | null;
  baselineMode: BaselineMode;
  diff: ConfigChange[];
  warnings: string[];
  /** The first value that makes the payroll ignore this document; null when the payroll accepts it. */
  refusedPath: string | null;
  /** What the year's FPS schema needs instead of the document's own versions. An active document gets them by itself. */
  neededVersions: SchemaVersions | null;
  /** The dotted paths of figures that HMRC hasn't published yet: they carry the year before. */
  provisional: string[];
  samples: SamplePayslips;
}

type OneYear = Success<TaxYearView>;

const WHOLE_YEAR = { maxValues: 10_000 };

export const taxYearsApi = {
  list: route("GET", "/tax-years").typed<{
    query: { status?: ConfigStatus; taxYear?: string };
    response: Success<TaxYearView[]>;
  }>(),
  get: route("GET", "/tax-years/:id").typed<{ response: OneYear }>(),
  preview: route("GET", "/tax-years/:id/preview").typed<{ response: Success<TaxYearPreview> }>(),
  /** What a save of the document would change, and the sample payslips after it. Stores nothing. */
  previewChanges: route("POST", "/tax-years/:id/preview", WHOLE_YEAR).typed<{
    body: TaxYearChanges;
    response: Success<TaxYearPreview>;
  }>(),
  create: route("POST", "/tax-years", WHOLE_YEAR).typed<{
    body: TaxYearChanges & { taxYear: string };
    response: OneYear;
  }>(),
  /** A block that is sent replaces the stored one whole. */
  update: route("PUT", "/tax-years/:id", WHOLE_YEAR).typed<{
    body: TaxYearChanges;
    response: OneYear;
  }>(),
  publish: route("POST", "/tax-years/:id/publish").typed<{ response: OneYear }>(),
  clone: route("POST", "/tax-years/clone").typed<{
    body: { sourceYear: string; newYear: string };
    response: OneYear;
  }>(),
  /** Nothing is ever deleted. */
  archive: route("DELETE", "/tax-years/:id").typed<{ response: OneYear }>(),
};
