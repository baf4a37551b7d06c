/** Reads the chosen file into a table, and reports the progress in percent. */
import { decodeText } from "@quorvex/rules/hoursImport/cells/decodeText";
import { type CountFields, employeeFieldsIn, isPerson } from "./core/headers.ts";
import { withoutDittos } from "./core/dittos.ts";
import { withLaterHeadings } from "./core/laterHeadings.ts";
import { withGroupNames } from "./core/groupHeadings.ts";
import { parseWithGroups } from "./core/parseCsvText.ts";
import { readWorkbook } from "./core/sheetTable.ts";
import { headerNames, type ImportTable, padded } from "./core/table.ts";

export type FileFormat = "CSV" | "Excel" | "XML";
type Report = (percent: number) => void;

const FORMATS: ReadonlyMap<string, FileFormat> = new Map([
  ["csv", "CSV"],
  ["xlsx", "Excel"],
  ["xls", "Excel"],
  ["xml", "XML"],
]);

const XML_BATCH = 1000;
const XML_PAUSE_MS = 20;
const DRAW_MS_PER_ROW = 0.1;
const TICK_MS = 50;
const FULL_BAR_MS = 200;

export function formatOf(fileName: string): FileFormat | undefined {
  return FORMATS.get(/\.([^.]+)$/u.exec(fileName.toLowerCase())?.[1] ?? "");
}

/** For a file input: those of one format, or of all. */
export function extensionsOf(wanted?: FileFormat): string {
  return [...FORMATS]
    .filter(([, format]) => !wanted || format === wanted)
    .map(([extension]) => `.${extension}`)
    .join(",");
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, ms);
  });
}

/** Whoever stands where the headings should be is a person of the list, too. */
function withFirstPerson<Table extends ImportTable>(table: Table): Table {
  const { headers, rows, rowNumbers = [] } = table;
  if (!isPerson(headers)) return table;
  return {
    ...table,
    headers: headerNames(headers.map(() => "")),
    rows: [headers.map((cell, index) => (cell === `#${index + 1}` ? "" : cell)), ...rows],
    rowNumbers: [(rowNumbers[0] ?? 2) - 1, ...rowNumbers],
  };
}

export function readCsv(bytes: Uint8Array, fieldsIn: CountFields = employeeFieldsIn): ImportTable {
  const { table: parsed, above, textsAbove } = parseWithGroups(decodeText(bytes).text, fieldsIn);
  const table = withFirstPerson(parsed);
  const headers = withGroupNames(table.headers, above);
  const rows = table.rows.map((row) => padded(row, table.headers.length));
  return withoutDittos(withLaterHeadings({ ...table, headers, rows, above: textsAbove }, fieldsIn));
}

async function readXml(bytes: Uint8Array, report: Report): Promise<ImportTable> {
  const xml = new DOMParser().parseFromString(decodeText(bytes).text, "application/xml");
  const elements = [...xml.getElementsByTagName("employee")];
  if (xml.querySelector("parsererror") || elements.length === 0) {
    throw new Error("The file is not XML with employee elements");
  }
  report(35);
  const employees: Map<string, string>[] = [];
  for (let done = 0; done < elements.length; done += XML_BATCH) {
    for (const { children } of elements.slice(done, done + XML_BATCH)) {
      employees.push(new Map([...children].map((tag) => [tag.tagName, tag.textContent.trim()])));
    }
    report(35 + (employees.length / elements.length) * 50);
    // Lets the window draw between batches.
    await pause(XML_PAUSE_MS);
  }
  const headers = [...new Set(employees.flatMap((tags) => [...tags.keys()]))];
  return { headers, rows: employees.map((tags) => headers.map((name) => tags.get(name) ?? "")) };
}

/** The last 15% of the bar stand for drawing the preview. */
async function finishBar(rows: number, report: Report): Promise<void> {
  const ticks = Math.max(1, Math.ceil((rows * DRAW_MS_PER_ROW) / TICK_MS));
  for (let tick = 1; tick <= ticks; tick += 1) {
    // One step of the bar at a time.
    await pause(TICK_MS);
    report(85 + (tick / ticks) * 15);
  }
  await pause(FULL_BAR_MS);
}

/** `fieldsIn` finds the line of headings; by default it looks for those of employees. */
export async function readFile(
  format: FileFormat,
  file: File,
  report: Report,
  fieldsIn?: CountFields,
): Promise<ImportTable> {
  report(5);
  const bytes = new Uint8Array(await file.arrayBuffer());
  report(10);
  const readTable = format === "CSV" ? readCsv : readWorkbook;
  const table = await (format === "XML" ? readXml(bytes, report) : readTable(bytes, fieldsIn));
  report(85);
  await finishBar(table.rows.length, report);
  return table;
}
