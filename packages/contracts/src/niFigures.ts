/** National Insurance figures as payrolls keep them: FPS bands, per-letter blocks, a director's year. */
import type { DirectorMethod, StoredDate } from "./employee.ts";

/** Earnings in the bands that the FPS reports (RTI data items 82, 82A and 169). */
export interface NiBands {
  /** Whole pounds: the whole LEL once it is reached, else 0. */
  atLEL: number;
  lelToPT: number;
  ptToUEL: number;
}

/** One FPS `NIlettersAndValues` group: a letter's figures of the pay period and of the year to date. */
export interface NiLetterBlock {
  niLetter: string;
  grossEarningsForNICsInPd: number;
  grossEarningsForNICsYTD: number;
  /** Whole pounds. */
  atLELYTD: number;
  LELtoPTYTD: number;
  PTtoUELYTD: number;
  totalEmpNICInPd: number;
  totalEmpNICYTD: number;
  empeeContribnsInPd: number;
  empeeContribnsYTD: number;
}

/** The same fields over all letters of the year. */
export type NiTotals = Omit<NiLetterBlock, "niLetter">;

/** A block as an older payroll or another system may have left it. */
export type StoredNiLetterBlock = { [Field in keyof NiLetterBlock]?: NiLetterBlock[Field] | null };

/** Earnings under one category letter. */
export interface NiSegment {
  letter: string;
  gross: number;
}

/** The contributions and FPS bands that belong to one letter. */
export interface LetterNic extends NiBands {
  letter: string;
  employee: number;
  employer: number;
}

/** How a director's NICs are worked: on the year to date (AN), or per period and balanced at the end (AL). */
export type DirectorNicMethod = Exclude<DirectorMethod, "">;

/** The director's year-to-date state, stored on a payroll so that the next payment can continue from it. */
export interface DirectorYtd {
  taxYearStart: number;
  /** The length of the director's earnings period. */
  weeks: number;
  segments: NiSegment[];
  /** The bands of this year's pay before the directorship began, in total and per letter. */
  baseline: NiBands;
  baselineByLetter: LetterNic[];
  /** Reported as DirectorsNIC and TaxWkOfApptOfDirector. */
  method: DirectorNicMethod;
  apptWeek: number | null;
  /** The NICs of the director period so far, this payment's included. */
  employee: number;
  employer: number;
}

/** The stored form. An empty method means that the payment wasn't a director's. */
export type StoredDirectorYtd = Partial<Omit<DirectorYtd, "method">> & {
  method?: DirectorMethod;
};

/** The figures that the NI calculation continues from: an earlier payroll's, or the opening year to date. */
export interface NiPriorPayroll {
  paymentDate?: StoredDate | null;
  payment?: {
    paymentDate?: StoredDate | null;
    niLiable?: boolean | null;
    directorYtd?: StoredDirectorYtd | null;
  } | null;
  niLetterBlocks?: readonly StoredNiLetterBlock[] | null;
  /** The totals over all letters, under the letter of that payment. */
  NIlettersAndValues?: StoredNiLetterBlock | null;
}
