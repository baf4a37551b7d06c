/*
 * Runs `readHistory` on generated CSV text: 60,000 rows pass, larger counts are rejected, and
 * malformed lines give a parse error. The last inputs are only printed, not asserted.
 */
import { expect, test } from "vitest";
import { readHistory } from "./readHistory.ts";
const HEADER = "Payroll ID,Week starting,Hours,Pay";
const rowsOf = async (csv: string) => { const r = []; for await (const p of readHistory(csv)) r.push(...p); return r; };
test("x", async () => {
  const line = "1001,2026-09-06,37,4";
  console.log(line.length * 70000);
  expect((await rowsOf([HEADER, ...Array(60000).fill(line)].join("\n"))).length).toBe(60000);
  for (const n of [60001, 60002, 65000, 80000]) {
    await expect(rowsOf([HEADER, ...Array(n).fill(line)].join("\n"))).rejects.toMatchObject({ code: "HOLIDAY_HISTORY_TOO_MANY_ROWS" });
  }
  // The 50,000 rows after the overlong line are within the accepted count, so the expected code
  // can't come from the row limit.
  await expect(rowsOf(`${HEADER}\n${"x".repeat(10002)}\n${(line + "\n").repeat(50000)}`)).rejects.toMatchObject({ code: "HOLIDAY_HISTORY_PARSE" });
  await expect(rowsOf(`${HEADER}\n"${line}\n${(line + "\n").repeat(50000)}`)).rejects.toMatchObject({ code: "HOLIDAY_HISTORY_PARSE" });
  await rowsOf(`${HEADER}\n"${line}\n${(line + "\n").repeat(5)}`).catch((e) => console.log(e));
  console.log(await rowsOf(`\uFEFF"Payroll ID ", Week starting ,Hours,Pay,,\r\n\r\n,,\r\n10"01,"2026-09-06", 3 ,"4,00.5",\r\n\n1,2`));
  await new Promise((r) => setTimeout(r, 300));
});
