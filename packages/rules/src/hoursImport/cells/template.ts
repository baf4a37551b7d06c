/** Describes a known export layout. */
import type {
  ColumnMapping,
  ImportDateFormat,
  ImportHoursFormat,
  ImportLayout,
  MappedColumn,
  MappedPayCode,
} from "@quorvex/contracts/hoursImport";

export interface TemplateColumn extends Omit<MappedColumn, "source"> {
  header: string;
}

export interface ImportTemplate {
  key: string;
  layout: ImportLayout;
  dateFormat: ImportDateFormat;
  hoursFormat: ImportHoursFormat;
  columns: readonly TemplateColumn[];
  /** Reads the headers that the list doesn't hold. */
  readHeader?: (header: string) => Omit<MappedColumn, "source"> | null;
  /** A file that has all of these headers has the layout. */
  detect: readonly string[];
  payCodes?: readonly MappedPayCode[];
  slotRateFallback?: ColumnMapping["slotRateFallback"];
  /** Set if the template was written without a real export file to test against. */
  beta?: true;
}
