import { type Column, Table } from "@quorvex/ui/Table";
import { useT } from "../../shared/i18n/language.tsx";
import { type ImportTable, rowNumberOf } from "./core/table.ts";
import { OtherSheets } from "./OtherSheets.tsx";
import { texts } from "./texts.ts";

export function PreviewStep({ table }: { table: ImportTable }) {
  const t = useT(texts);
  const { headers, rows, textRows = rows } = table;
  const columns: Column<number>[] = [
    {
      key: "row",
      header: t("importWizard.row"),
      cell: (row) => rowNumberOf(table, row),
      className: "text-muted",
    },
    ...headers.map((header, column) => ({
      key: String(column),
      header,
      cell: (row: number) => textRows[row]?.[column],
      className: "max-w-64 truncate",
    })),
  ];
  return (
    <>
      <OtherSheets sheets={table.otherSheets} />
      <p className="text-muted">{t("importWizard.rowsFound", { count: rows.length })}</p>
      <div className="overflow-hidden rounded-lg border">
        <Table
          label={t("importWizard.steps.preview")}
          rows={[...rows.keys()]}
          rowKey={String}
          columns={columns}
          pageSize={10}
        />
      </div>
    </>
  );
}
