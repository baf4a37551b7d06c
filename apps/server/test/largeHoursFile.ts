/** An hours file of the largest size that the import accepts. */
import type { ImportSummary } from "@quorvex/contracts/hoursImport";
import type { MapResult } from "@quorvex/contracts/api/timesheetImports";
import { uploadHours } from "./hoursFiles.ts";
import { callerAt } from "./httpCaller.ts";
import { makeEmployee } from "./payRuns.ts";
import { signedIn } from "./people.ts";

export const LARGE_FILE_ROWS = 150_000;

/** Creates 100 employees and a file with the shifts of 200 people. The returned function uploads and maps it. */
export async function prepareLargeImport(url: string): Promise<() => Promise<ImportSummary>> {
  // The accounts, employees and text are made once, before the returned function exists, so a
  // caller can measure the import without them.
  const owner = await signedIn("agent");
  const hourly = { salaryType: "hourly", hourlyPrice: 15 } as const;
  await Promise.all(
    Array.from({ length: 100 }, (_, index) =>
      makeEmployee(owner.company, { payrollId: `E${index}`, ...hourly }),
    ),
  );
  // Row 207 is "E7,Joan Baker,23/10/2026,09:00,09:03". Each person gets 750 rows, spread over all
  // seven days from the 19th to the 25th. Only E0 to E99 were created above, so half of the rows
  // name a payroll ID without an employee. The minutes stay between 1 and 5, which the fixed "0"
  // before them relies on.
  const shifts = Array.from({ length: LARGE_FILE_ROWS }, (_, index) => {
    const [person, day, minutes] = [index % 200, 19 + (index % 7), 1 + (index % 5)];
    return `E${person},Joan Baker,${day}/10/2026,09:00,09:0${minutes}`;
  });
  const file = ["Payroll ID,Name,Date,Start,End", ...shifts].join("\n");

  return async () => {
    const uploaded = await uploadHours({ url }, owner, { file });
    if (uploaded.status !== 201) throw new Error(JSON.stringify(uploaded.body));
    const { import: imp, suggestion } = uploaded.body.data;
    const path = `/timesheet-imports/company/${owner.company.id}/${imp._id}/map`;
    // The period covers exactly the days in the rows, and the frequency is the one that
    // `uploadHours` sends by default.
    const body = {
      mapping: suggestion.mapping,
      start: "2026-10-19",
      end: "2026-10-25",
      freq: "W1",
    };
    const mapped = await callerAt(url)("POST", path, { token: owner.token, body });
    if (mapped.status !== 200) throw new Error(JSON.stringify(mapped.body));
    return (mapped.body.data as MapResult).summary;
  };
}
