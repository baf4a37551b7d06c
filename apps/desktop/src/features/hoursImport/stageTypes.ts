/** What the stages of an import are given, and hand on. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MapInput, UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type {
  ImportApplied,
  ImportedPayRow,
  ImportedSalaries,
  ImportFrequency,
  ImportPreview,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { NamesInFile } from "./peopleOfNames.ts";
import type { NmwChoice } from "./preview.ts";

export interface RunProps {
  companyId: string;
  paymentDate: Day;
  /** Hands the rows to the pay run, which answers how many could join it, who couldn't, and which hours they replace. */
  applyImport: (
    rows: readonly ImportedPayRow[],
    source: {
      importId: string;
      fileName: string;
      fileKey?: string | undefined;
      hasDates?: boolean | undefined;
      headings?: string | undefined;
      isFromPhone: boolean;
      /** The days on which the hours were worked. */
      period?: DayRange | undefined;
      skipped: ImportApplied["skipped"];
      /** Ids of people who join the run for their salary alone. */
      salaries?: readonly string[] | undefined;
      newSalaries?: ImportApplied["newSalaries"];
      withoutRecord?: readonly string[] | undefined;
      notes?: ImportApplied["notes"];
    },
  ) => Pick<AppliedImport, "selected" | "replaced"> & { leftOut: ImportApplied["skipped"] };
  /** Why the pay run can't add somebody, by the employee's id: "No tax code". */
  notAdded: ReadonlyMap<string, string>;
  /** An absence or an hourly rate was saved on an employee. */
  onRecordsChanged: () => Promise<unknown>;
  onClose: () => void;
}

export interface ImportProps extends RunProps {
  initialFreq: ImportFrequency;
  /** Ids of people who have normal hours in the pay run from an earlier import. */
  withHours: ReadonlySet<string>;
  /** Whose salary the pay run pays, of those for whom a file has only that, and who could be ticked for it. */
  salariesOf: (
    inFile: ImportedSalaries,
    freq: ImportFrequency,
  ) => {
    paid: readonly string[];
    notTicked: readonly { id: string; name: string }[];
    /** In pounds; 0 if the pay run has none for them. */
    salaryOf: (id: string, newSalary?: number) => number;
  };
}

/** What the clerk decides in the preview. By employee id where it is about one person. */
export interface PreviewChoices {
  useFileRates: boolean;
  saveRates: boolean;
  useHolidayRates: boolean;
  overrides: Readonly<Record<string, NmwChoice>>;
  /** Whose hours are paid, although they are for another pay frequency. */
  otherFrequency: readonly string[];
}

/** An uploaded file, with the mapping and the work period that were last sent or suggested. */
export interface UploadedFile extends Pick<
  Json<UploadResult>,
  "import" | "firstValues" | "codes" | "emptyColumns" | "areSalaried" | "suggestion"
> {
  people?: NamesInFile | undefined;
  input: MapInput;
  /** Undefined until the clerk has left the preview with some: they are kept for the next one. */
  choices?: PreviewChoices | undefined;
  /** The work period before the clerk changed it. */
  suggestedDays: DayRange;
  /** The clerk has chosen the pay frequency. */
  isFreqChosen: boolean;
  /** Kept to upload another worksheet. */
  file: File;
}

export interface PreviewedImport {
  importId: string;
  name: string;
  period: Partial<DayRange>;
  summary: ImportPreview;
  /** When the mapping has run: what it says of somebody can change while the summary stays the same. */
  mappedAt?: number;
  /** Null for hours from the phone app, which have no columns to map. */
  uploaded: UploadedFile | null;
}

export interface AppliedImport extends ImportApplied {
  selected: number;
  /** The hours and amounts of earlier files that this one replaces, by the names of the files. */
  replaced: readonly { part: "hours" | "amounts"; before: string; now: string }[];
}

export type Stage =
  /** `before` is the file that the user has come back from. */
  | { name: "file"; before?: UploadedFile }
  | { name: "mapping"; uploaded: UploadedFile }
  | { name: "preview"; previewed: PreviewedImport }
  | { name: "applied"; applied: AppliedImport; previewed: PreviewedImport };

export interface StageProps extends ImportProps {
  setStage: (stage: Stage) => void;
}
