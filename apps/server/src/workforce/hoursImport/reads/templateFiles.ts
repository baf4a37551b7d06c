/** The known layouts, and sample files for our own two. */
import { TEMPLATES } from "@quorvex/rules/hoursImport/columns/templates";
import { csvLine } from "./csvLine.ts";

type Sample = readonly (readonly string[])[];

const SAMPLES: ReadonlyMap<string, Sample> = new Map([
  [
    "quorvex-summary",
    [
      ["E1001", "AB123456C", "Joan Baker", "150.00", "6.50", "", "7.50", "", "", "100.00", ""],
      ["E1002", "AB654321D", "Sam Carter", "37.50", "", "4.00", "", "15.00", "", "", "55.20"],
    ],
  ],
  [
    "quorvex-shift",
    [
      ["E1001", "AB123456C", "Joan Baker", "26/10/2026", "09:00", "17:30", "30", "", "Normal"],
      ["E1001", "AB123456C", "Joan Baker", "27/10/2026", "", "", "", "7.50", "Holiday"],
      ["E1002", "AB654321D", "Sam Carter", "26/10/2026", "22:00", "06:00", "60", "", "Normal"],
      ["E1002", "AB654321D", "Sam Carter", "31/10/2026", "10:00", "14:00", "", "", "Overtime x1.5"],
    ],
  ],
]);

export function templateList() {
  return TEMPLATES.map(({ key, layout, dateFormat, hoursFormat, columns, beta = false }) => ({
    key,
    layout,
    dateFormat,
    hoursFormat,
    headers: columns.map(({ header }) => header),
    beta,
    hasSample: SAMPLES.has(key),
  }));
}

/** Null for a layout that has none. */
export function sampleCsv(key: string): string | null {
  const template = TEMPLATES.find((one) => one.key === key);
  const rows = SAMPLES.get(key);
  if (!template || !rows) return null;
  return [template.columns.map(({ header }) => header), ...rows].map(csvLine).join("");
}
