/** The editor's form: how it is filled from a document, checked and sent. */
import {
  type RateBlock,
  TAX_YEAR_LABEL,
  type TaxYearChanges,
  type TaxYearView,
} from "@quorvex/contracts/api/admin/taxYears";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { emptiedNumbers, humanize, withEditedLeaves } from "./blocks.ts";

export const SECTIONS = [
  { value: "taxBands", label: "Income Tax" },
  { value: "nic", label: "NIC" },
  { value: "statutory", label: "Statutory Pay" },
  { value: "studentLoan", label: "Student Loan" },
  { value: "pensionLimits", label: "Pension" },
] as const;

export type Section = (typeof SECTIONS)[number]["value"];

export interface TaxYearForm extends Record<Section, RateBlock> {
  rtiNamespaceVersion: number;
  fpsSchemaVersion: string;
  /** "YYYY-MM-DD", or empty. */
  effectiveFrom: string;
  effectiveTo: string;
}

export function formOf(document: TaxYearView): TaxYearForm {
  const { taxBands, nic, statutory, studentLoan, pensionLimits } = document;
  return {
    taxBands,
    nic,
    statutory,
    studentLoan,
    pensionLimits,
    rtiNamespaceVersion: document.rtiNamespaceVersion,
    fpsSchemaVersion: document.fpsSchemaVersion,
    effectiveFrom: document.effectiveFrom?.slice(0, 10) ?? "",
    effectiveTo: document.effectiveTo?.slice(0, 10) ?? "",
  };
}

export interface Edits {
  /** The form before the edits. */
  loaded: TaxYearForm;
  form: TaxYearForm;
}

/** The edits laid over the document, in which a colleague may have saved other figures meanwhile. */
export function withEdits(stored: TaxYearForm, edits: Edits | null): TaxYearForm {
  return edits ? (withEditedLeaves(stored, edits.loaded, edits.form) as TaxYearForm) : stored;
}

function contentOf(form: TaxYearForm): TaxYearChanges {
  return {
    ...form,
    effectiveFrom: form.effectiveFrom || null,
    effectiveTo: form.effectiveTo || null,
  };
}

/** The blocks and fields that the edits change in the document. */
export function changesOf(document: TaxYearView, edits: Edits | null): TaxYearChanges {
  const stored = formOf(document);
  return changedValues(contentOf(withEdits(stored, edits)), contentOf(stored));
}

/** Saved as an empty text, a number would become a text field and the payroll would ignore the year. */
export function firstEmptyNumber(loaded: TaxYearForm, form: TaxYearForm) {
  return SECTIONS.flatMap(({ value: section, label }) =>
    emptiedNumbers(loaded[section], form[section]).map((path) => ({
      section,
      name: [label, ...path.map(humanize)].join(" › "),
    })),
  )[0];
}

/** Also that the second year follows the first: a draft of "28-30" could never be used, nor deleted. */
export const isTaxYear = (label: string): boolean =>
  TAX_YEAR_LABEL.test(label) && (Number(label.slice(0, 2)) + 1) % 100 === Number(label.slice(3));

/** The year after the newest label: "26-27" gives "27-28". */
export function suggestNextYear(documents: readonly { taxYear: string }[]): string {
  const label = documents[0]?.taxYear ?? "";
  if (!TAX_YEAR_LABEL.test(label)) return "";
  return label.replaceAll(/\d\d/gu, (year) => String((Number(year) + 1) % 100).padStart(2, "0"));
}
