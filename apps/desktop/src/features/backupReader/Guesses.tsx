/*
 * Shows what the reader guessed from a backup's content, one kind at a time: people, companies,
 * figures or keywords. A segmented control with counts sets the kind, which selects both the
 * labels and the table. People and companies share their columns and differ in the map that links
 * them to pay records; figures and keywords have columns of their own.
 */
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { textColumn } from "./columns.tsx";
import { FoundTable } from "./FoundTable.tsx";
import type { BinaryData } from "./reader/binaryFile.ts";
import type { PayRecord } from "./reader/payRecords.ts";
import { texts } from "./texts.ts";

/**
 * The order here is the order of the segments. A new kind also needs an entry in `lists`, its
 * text, and a table below.
 */
const KINDS = ["people", "companies", "figures", "keywords"] as const;

type Found = BinaryData["payrollData"];
type Keyword = Found["employees" | "companies" | "payrolls"][number];
/**
 * The two properties that people and companies have in common, which is all that `nameColumns`
 * reads.
 */
type Named = { id: string; name: string };

export function Guesses({ found }: { found: Found }) {
  const t = useT(texts);
  const [kind, setKind] = useState<(typeof KINDS)[number]>("people");
  const { employees, companies, payrollRecords, relationships } = found.relationalData;
  // The three keyword lists become one; their rows keep a `type`, and their text sits under either
  // `name` or `value`, so the table tests which is there.
  const keywords = [...found.employees, ...found.companies, ...found.payrolls];
  const lists = { people: employees, companies, figures: payrollRecords.all, keywords };
  const table = { label: t(`backup.guesses.${kind}`), empty: t("backup.nothing") };

  // Looks up records by the row's id and joins the first three values, so five records show as "a
  // · b · c". An id without records gives an undefined cell text.
  const nameColumns = (related: Record<string, PayRecord[]>) => [
    textColumn<Named>("name", t, ({ name }) => name),
    textColumn<Named>("related", t, ({ id }) =>
      related[id]
        ?.slice(0, 3)
        .map(({ value }) => value)
        .join(" · "),
    ),
  ];

  // Each kind's table has its own place in the tree, so switching kinds mounts a fresh one at page
  // one.
  return (
    <div className="flex flex-col gap-3">
      <p className="text-sm text-muted">{t("backup.guessNote")}</p>
      <SegmentedControl
        label={t("backup.guessKind")}
        size="sm"
        className="self-start"
        options={KINDS.map((value) => ({
          value,
          label: t(`backup.guesses.${value}`),
          count: lists[value].length,
        }))}
        value={kind}
        onChange={setKind}
      />
      {kind === "people" && (
        <FoundTable
          {...table}
          rows={employees}
          columns={nameColumns(relationships.employeePayrolls)}
        />
      )}
      {kind === "companies" && (
        <FoundTable
          {...table}
          rows={companies}
          columns={nameColumns(relationships.companyPayrolls)}
        />
      )}
      {kind === "figures" && (
        <FoundTable
          {...table}
          rows={payrollRecords.all}
          columns={[
            textColumn<PayRecord>("type", t, ({ category }) => t(`backup.categories.${category}`)),
            textColumn<PayRecord>("value", t, ({ value }) => value),
          ]}
        />
      )}
      {kind === "keywords" && (
        <FoundTable
          {...table}
          rows={keywords}
          columns={[
            textColumn<Keyword>("type", t, ({ type }) => t(`backup.kinds.${type}`)),
            textColumn<Keyword>("value", t, (row) => ("name" in row ? row.name : row.value)),
          ]}
        />
      )}
    </div>
  );
}
