import type {
  ColumnMapping,
  ImportKind,
  ImportMultiplier,
  MappedColumn,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import { KINDS, TARGETS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { Card } from "@quorvex/ui/Card";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Table } from "@quorvex/ui/Table";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../shared/i18n/language.tsx";
import { Choice } from "./Choice.tsx";
import type { UploadedFile } from "./stageTypes.ts";
import {
  columnOf,
  inclusionOf,
  isCodeOpen,
  isInclusionOpen,
  isKindOpen,
  kindsOf,
  lacksMultiplier,
  settledColumns,
  payCodeOf,
  withColumn,
  withPayCode,
} from "@quorvex/rules/hoursImport/columns/mappingEdits";
import { texts } from "./texts.ts";

interface Props {
  uploaded: UploadedFile;
  mapping: ColumnMapping;
  onChange: (mapping: ColumnMapping) => void;
  /** Shown at the questions about a column that have no answer yet. */
  error?: string | false | null;
}

interface KindProps {
  source: string;
  kinds: readonly ImportKind[];
  kind: ImportKind | undefined;
  multiplier: ImportMultiplier | null | undefined;
  error?: string | false | null;
  multiplierError?: string | false;
  /** False for the pay of overtime. */
  hasMultiplier?: boolean;
  onChange: (patch: { kind: ImportKind; multiplier?: ImportMultiplier }) => void;
}

function KindChoice({
  source,
  kinds,
  kind,
  multiplier,
  error,
  multiplierError,
  hasMultiplier = true,
  onChange,
}: KindProps) {
  const t = useT(texts);
  return (
    <>
      <Choice
        hideLabel
        label={`${t("timesheetImport.mapping.kind")}, ${source}`}
        values={kinds}
        value={kind}
        error={kind === undefined && error ? t("timesheetImport.mapping.kindRequired") : undefined}
        labelOf={(one) => t(`timesheetImport.mapping.kinds.${one}`)}
        onChange={(chosen) => onChange({ kind: chosen })}
      />
      {kind === "overtime" && hasMultiplier && (
        <TextInput
          size="sm"
          hideLabel
          className={multiplierError ? "w-44" : "w-24"}
          prefix="×"
          error={multiplierError}
          placeholder={t("timesheetImport.mapping.multiplierHint")}
          label={`${t("timesheetImport.mapping.multiplier")}, ${source}`}
          value={String(multiplier ?? "")}
          onChange={(text) =>
            onChange({ kind, multiplier: text.trim().replace(",", ".") || undefined })
          }
        />
      )}
    </>
  );
}

export function ColumnsTable({ uploaded, mapping, onChange, error }: Props) {
  const t = useT(texts);
  const headers = uploaded.import.headers
    .map((source, index) => ({ source, index }))
    .filter(({ source }) => source !== "");

  const settled = settledColumns(mapping, uploaded);

  function controls({ source }: { source: string }) {
    const column = columnOf(mapping, source);
    const kinds = kindsOf(mapping, column);
    const isDecided = mapping.columns.includes(column);
    const inclusion = inclusionOf(mapping, column);
    const change = (patch: Partial<MappedColumn>) => onChange(withColumn(mapping, source, patch));
    return (
      <span className="flex flex-wrap items-center gap-2">
        <Choice
          hideLabel
          label={source}
          values={TARGETS.filter((target) => target !== "flag" || column.target === "flag")}
          // A dash until somebody decides: the preview names such columns if they have numbers.
          value={isDecided ? column.target : undefined}
          labelOf={(target) => t(`timesheetImport.mapping.targets.${target}`)}
          onChange={(target) => change({ target })}
        />
        {kinds.length > 0 && (
          <KindChoice
            source={source}
            kinds={kinds}
            kind={isKindOpen(mapping, column) ? undefined : (column.kind ?? kinds[0])}
            error={error}
            multiplierError={
              Boolean(error) &&
              lacksMultiplier(mapping, column, settled) &&
              t("timesheetImport.mapping.multiplierRequired")
            }
            multiplier={column.multiplier}
            hasMultiplier={column.target === "hours"}
            onChange={change}
          />
        )}
        {inclusion?.isAsked && (
          <Choice
            label={t("timesheetImport.mapping.asksIncluded", { total: inclusion.total })}
            values={["true", "false"] as const}
            value={inclusion.isIncluded === undefined ? undefined : `${inclusion.isIncluded}`}
            labelOf={(answer) => t(answer === "true" ? "common.yes" : "common.no")}
            error={isInclusionOpen(mapping, column, settled) && (error || undefined)}
            onChange={(answer) => change({ isIncluded: answer === "true" })}
          />
        )}
        {inclusion && !inclusion.isAsked && (
          <Checkbox
            label={t("timesheetImport.mapping.isIncluded", { total: inclusion.total })}
            checked={inclusion.isIncluded === true}
            onChange={(isIncluded) => change({ isIncluded })}
          />
        )}
      </span>
    );
  }

  return (
    <Card flush>
      <Table
        label={t("timesheetImport.stages.mapping")}
        rows={headers}
        rowKey={({ index }) => String(index)}
        columns={[
          {
            key: "source",
            header: t("timesheetImport.mapping.column"),
            className: "font-medium",
            cell: ({ source }) => source,
          },
          {
            key: "sample",
            header: t("timesheetImport.mapping.sample"),
            className: "max-w-64 truncate text-muted",
            cell: ({ index }) => uploaded.firstValues[index]?.join(" · "),
          },
          {
            key: "target",
            header: t("timesheetImport.mapping.target"),
            width: 480,
            cell: controls,
          },
        ]}
      />
    </Card>
  );
}

export function PayCodesTable({ uploaded, mapping, onChange, error }: Props) {
  const t = useT(texts);
  const kindCell = (code: PayCodeFound) => {
    const { source } = code;
    const { kind, multiplier } = payCodeOf(mapping, source) ?? {};
    return (
      <span className="flex gap-2">
        <KindChoice
          source={source}
          kinds={KINDS}
          kind={kind}
          error={error}
          multiplierError={
            Boolean(error) &&
            isCodeOpen(mapping, code) &&
            t("timesheetImport.mapping.multiplierRequired")
          }
          multiplier={multiplier}
          onChange={(patch) => onChange(withPayCode(mapping, { source, ...patch }))}
        />
      </span>
    );
  };
  return (
    <Card flush>
      <Table
        label={t("timesheetImport.mapping.payCodes")}
        rows={uploaded.codes}
        rowKey={({ source }) => source}
        columns={[
          {
            key: "source",
            header: t("timesheetImport.mapping.payCodes"),
            cell: ({ source, rows }) =>
              `${source} · ${t("timesheetImport.mapping.payCodeRows", { n: rows })}`,
          },
          {
            key: "kind",
            header: t("timesheetImport.mapping.kind"),
            width: 480,
            cell: kindCell,
          },
        ]}
      />
    </Card>
  );
}
