/*
 * Turns the result of reading one file into a view, chosen first by success and then by format. A
 * failure becomes a banner, JSON plain text, a workbook one tab per sheet, and XML its text below
 * a table of submissions if it holds some. The remaining formats share a view with file details
 * and four tabs. The chosen tab, sheet and opened submission are kept in the components here, so
 * they last only as long as those stay mounted.
 */
import { Banner } from "@quorvex/ui/Banner";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog } from "@quorvex/ui/Dialog";
import type { Column } from "@quorvex/ui/Table";
import { Tabs } from "@quorvex/ui/Tabs";
import { useState } from "react";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { clipped, employeeColumns, numberOf, submissionColumns } from "./columns.tsx";
import { failureText } from "./fileText.ts";
import { FoundTable } from "./FoundTable.tsx";
import { Guesses } from "./Guesses.tsx";
import type { Cell } from "./reader/archives.ts";
import type { BinaryData } from "./reader/binaryFile.ts";
import { hexDump } from "./reader/bytes.ts";
import type { Submission } from "./reader/govTalk.ts";
import type { Processed } from "./reader/pbuProcessor.ts";
import { TextView } from "./TextView.tsx";
import { texts } from "./texts.ts";

/**
 * A hex dump is much longer than its bytes, so only the start of the file is dumped.
 */
const HEX_BYTES_SHOWN = 512;
/**
 * Cells beyond the hundredth column are left out, which bounds the cells drawn for each row of a
 * very wide sheet.
 */
const MAX_SHEET_COLUMNS = 100;

function Submissions({ rows }: { rows: Submission[] }) {
  const t = useT(texts);
  // `submissionColumns` receives the setter, so a cell can open its row's XML; null means that the
  // dialog is closed.
  const [shown, setShown] = useState<Submission | null>(null);
  // The XML gets a line break before each opening tag that directly follows another tag, with at
  // most one space between. Closing tags stay where they are: `<a><b>1</b></a>` becomes `<a>`,
  // then `<b>1</b></a>` on the next line.
  return (
    <>
      <FoundTable
        label={t("backup.tabs.submissions")}
        rows={rows}
        columns={submissionColumns(t, setShown)}
        empty={t("backup.noSubmissions")}
      />
      {shown && (
        <Dialog
          size="lg"
          title={t("backup.xmlTitle", { number: numberOf(shown) })}
          description={t("backup.passwordHidden")}
          onClose={() => setShown(null)}
        >
          <TextView text={shown.rawXML.replaceAll(/> ?<(?!\/)/gu, ">\n<")} />
        </Dialog>
      )}
    </>
  );
}

function BackupContent({ data: { data: bytes, payrollData, analysis } }: { data: BinaryData }) {
  const t = useT(texts);
  const [tab, setTab] = useState<"submissions" | "employees" | "guesses" | "bytes">("submissions");
  const { metadata, xmlData } = payrollData;
  // One of these is enough for the warning, and the details and tabs are still shown below it.
  const { isCompressed, isArchive, isEncrypted } = analysis.specialFormat;
  const bits = formatNumber(analysis.entropy);

  // The backup date is turned round at its hyphens, so 2024-04-05 reads 05/04/2024, and a text
  // without hyphens stays as it is. Just the chosen tab's content is mounted, so leaving a tab and
  // returning starts its table at page one.
  return (
    <>
      {(isCompressed || isArchive || isEncrypted) && (
        <Banner tone="warning">{t("backup.unreadable")}</Banner>
      )}
      <DescriptionList
        columns={4}
        items={[
          { label: t("backup.fileType"), value: metadata.fileType },
          {
            label: t("backup.backupDate"),
            value: metadata.backupDate.split("-").toReversed().join("/"),
          },
          { label: t("backup.company"), value: metadata.companyName },
          { label: t("backup.entropy"), value: t("backup.bitsPerByte", { bits }) },
        ]}
      />
      <Tabs
        label={t("backup.tabsLabel")}
        tabs={[
          ...(["submissions", "employees"] as const).map((value) => ({
            value,
            label: t(`backup.tabs.${value}`),
            count: xmlData[value].length,
          })),
          { value: "guesses", label: t("backup.tabs.guesses") },
          { value: "bytes", label: t("backup.tabs.bytes") },
        ]}
        value={tab}
        onChange={setTab}
      >
        {tab === "submissions" && <Submissions rows={xmlData.submissions} />}
        {tab === "employees" && (
          <FoundTable
            label={t("backup.tabs.employees")}
            rows={xmlData.employees}
            columns={employeeColumns(t)}
            empty={t("backup.noEmployees")}
          />
        )}
        {tab === "guesses" && <Guesses found={payrollData} />}
        {tab === "bytes" && (
          <div className="flex flex-col gap-4">
            <TextView title={t("backup.text")} text={payrollData.rawText} />
            <TextView title={t("backup.hex")} text={hexDump(bytes.subarray(0, HEX_BYTES_SHOWN))} />
          </div>
        )}
      </Tabs>
    </>
  );
}

function sheetColumns(rows: Cell[][]): Column<Cell[]>[] {
  // Rows can differ in length, so the longest sets the width: lengths 2, 5 and 3 give five
  // columns, and an empty sheet still gets one. `reduce` avoids passing a huge number of lengths
  // to `Math.max` as arguments, which can overflow the stack.
  const width = rows.reduce((widest, { length }) => Math.max(widest, length), 1);
  return Array.from({ length: Math.min(width, MAX_SHEET_COLUMNS) }, (_, index) => ({
    key: String(index),
    header: String(index + 1),
    // A short row has no cell at this index and shows as blank; `??` keeps 0 and false visible.
    cell: (row) => clipped(String(row[index] ?? "")),
  }));
}

function Workbook({ names, sheets }: { names: string[]; sheets: Record<string, Cell[][]> }) {
  const t = useT(texts);
  const [name, setName] = useState(names[0] ?? "");
  // A workbook without sheets finds nothing here, so the table falls back to its empty text.
  const rows = sheets[name] ?? [];
  // The table's key is the sheet name, so changing sheets resets its page. Without it, page 7 of a
  // long sheet would stay selected on a short one and show no rows.
  return (
    <Tabs
      label={t("backup.tabsLabel")}
      tabs={names.map((value) => ({ value, label: value }))}
      value={name}
      onChange={setName}
    >
      <FoundTable
        key={name}
        label={name}
        rows={rows}
        columns={sheetColumns(rows)}
        empty={t("backup.nothing")}
      />
    </Tabs>
  );
}

/** What the reader found in one file. Content is only ever rendered as text. */
export function FileContent({ processed }: { processed: Processed }) {
  const t = useT(texts);
  // Must come first: `data` and `format` are read below on the understanding that the reading
  // succeeded.
  if (!processed.success) return <Banner tone="danger">{failureText(processed.error, t)}</Banner>;
  if (processed.format === "json") return <TextView text={processed.data.text} />;
  if (processed.format === "excel") {
    return <Workbook names={processed.data.sheetNames} sheets={processed.data.sheets} />;
  }
  // Chosen by exclusion, so a format added to the reader lands here unless it gets its own branch
  // above.
  if (processed.format !== "xml") return <BackupContent data={processed.data} />;
  const { text, xmlData } = processed.data;
  return (
    <>
      {xmlData.submissions.length > 0 && <Submissions rows={xmlData.submissions} />}
      <TextView text={text} />
    </>
  );
}
