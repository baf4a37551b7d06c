/*
 * Shows what a tax year document would do to pay: notices first, then a table of changed values
 * against a baseline, then sample payslips with their assumptions. Both the save and the publish
 * dialog render it from a TaxYearPreview that they pass in. It works out no figures itself; it
 * picks which parts to show and formats the values. Notices with nothing to say are left out,
 * while the two tables are always there.
 */
import type {
  BaselineMode,
  ComparedValue,
  ConfigChange,
  SampleRow,
  TaxYearPreview,
} from "@quorvex/contracts/api/admin/taxYears";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import type { Tone } from "@quorvex/ui/tone.ts";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { formatMoney } from "../../shared/formats.ts";
import { RefusedNotice } from "./RefusedNotice.tsx";
import { VersionNotice } from "./VersionNotice.tsx";

/**
 * The satisfies clause makes a new baseline mode without a label here fail to compile.
 */
const MODE_LABEL = {
  replace: "replacing the live config for this year",
  "previous-year": "compared with last active year",
  first: "first config for this year",
} satisfies Record<BaselineMode, string>;

/**
 * Tones for the kind badge in the table of changes. A kind without a tone fails to compile.
 */
const KIND_STYLE = {
  added: "success",
  removed: "danger",
  changed: "warning",
} satisfies Record<ConfigChange["kind"], Tone>;

/** The year's first and last day are stored as instants at midnight. */
const textOf = (value: ComparedValue) =>
  value === null ? "∅" : String(value).replace("T00:00:00.000Z", "");

/**
 * Wraps long values instead of widening the table. An instant such as "2026-04-06T00:00:00.000Z"
 * is shown as "2026-04-06".
 */
const shown = (value: ComparedValue) => (
  <span className="whitespace-normal tabular-nums">{textOf(value)}</span>
);

/**
 * Kept outside the component because the columns depend on no props. From and To share one
 * formatter, so a value that is absent on either side shows as "∅".
 */
const CHANGE_COLUMNS: Column<ConfigChange>[] = [
  { key: "path", header: "Field", cell: ({ path }) => <code className="text-xs">{path}</code> },
  { key: "from", header: "From", align: "right", cell: ({ from }) => shown(from) },
  { key: "to", header: "To", align: "right", cell: ({ to }) => <strong>{shown(to)}</strong> },
  {
    key: "kind",
    header: "Change",
    // The kind is both the key of the tone and the text of the badge.
    cell: ({ kind }) => <Badge tone={KIND_STYLE[kind]}>{kind}</Badge>,
  },
];

/**
 * Builds a right-aligned money column. The key is tied to SampleRow, so a misspelt field fails to
 * compile.
 */
function amount(key: keyof SampleRow, header: string): Column<SampleRow> {
  return { key, header, align: "right", cell: (row) => formatMoney(row[key]) };
}

/**
 * Changes are keyed by path and sample rows by gross pay, so a path may occur once in the diff and
 * no two samples may have the same gross.
 */
export function PreviewDetails({ preview }: { preview: TaxYearPreview }) {
  const { baseline, baselineMode, diff, warnings, samples } = preview;
  // These describe the imagined employee behind the samples. When scotlandIncluded is false, the
  // last entry of the column list is false too, and the Scottish tax column is left out.
  const { region, niCategory, basis, note, scotlandIncluded } = samples.assumptions;
  // Reads like "26-27 v3", or "none" when there is no baseline to compare with.
  const comparedWith = baseline ? `${baseline.taxYear} v${baseline.version}` : "none";
  return (
    <>
      <RefusedNotice path={preview.refusedPath} />
      <VersionNotice needed={preview.neededVersions} />
      {preview.provisional.length > 0 && (
        <Banner tone="info" title="Provisional figures">
          HMRC hasn't published these yet, so they carry the year before:{" "}
          {preview.provisional.join(", ")}.
        </Banner>
      )}
      {warnings.length > 0 && (
        <Banner tone="warning" title="Check these figures">
          <ul className="list-inside list-disc">
            {warnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        </Banner>
      )}
      <Card
        flush
        title={`Changes (${diff.length})`}
        description={`Baseline: ${comparedWith}, ${MODE_LABEL[baselineMode]}`}
      >
        <Table
          label="Changes"
          rows={diff}
          rowKey={({ path }) => path}
          columns={CHANGE_COLUMNS}
          maxHeight={320}
          empty={<EmptyRow>No value differs from the baseline.</EmptyRow>}
        />
      </Card>
      <Card
        flush
        title="Sample payslips"
        description={`${region}, NI category ${niCategory}, ${basis}`}
      >
        <Table
          label="Sample payslips"
          rows={samples.rows}
          rowKey={({ gross }) => String(gross)}
          columns={[
            amount("gross", "Gross"),
            amount("taxablePay", "Taxable pay"),
            amount("incomeTax", "Income tax"),
            amount("employeeNI", "Employee NI"),
            amount("net", "Net"),
            amount("employerNI", "Employer NI"),
            scotlandIncluded && amount("scotlandTax", "Scottish tax"),
          ]}
        />
      </Card>
      <p className="text-xs text-muted">{note}</p>
    </>
  );
}
