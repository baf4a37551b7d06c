/** The bureau's documents and files: three letters, a library folder, and a few uploads in folders. */
import type { DocumentInput } from "@quorvex/contracts/api/documents";
import type { UploadRequest } from "@quorvex/contracts/api/files";
import type { Success } from "@quorvex/contracts/api/route";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Api } from "./api.ts";
import type { Client } from "./office.ts";
import { payrollRows } from "./payRun.ts";

/** The editor's look for a top-level block. The printer resets margins and headings, so those are inline. */
const PAPER = 'class="font-[Arial,sans-serif] text-[14px] leading-[1.5] text-[#111827]"';

/**
 * A bold paragraph instead of a heading element, because the printer would reset a heading's look.
 */
const heading = (text: string) =>
  `<p ${PAPER} style="margin-bottom:16px"><b style="font-size:24px">${text}</b></p>`;
/**
 * The text goes in as HTML, not escaped, which lets a letter's closing lines contain `<br>`.
 */
const paragraph = (text: string) => `<p ${PAPER} style="margin-bottom:12px">${text}</p>`;
const bullets = (...items: string[]) =>
  `<ul ${PAPER} style="list-style-type:disc;padding-left:24px;margin-bottom:12px">${items.map((item) => `<li>${item}</li>`).join("")}</ul>`;

/**
 * The text names the company that `addCompany` creates by default. If that default changes, this
 * letter and the confirmation of employment must change with it.
 */
const ENGAGEMENT_LETTER: DocumentInput = {
  title: "Engagement letter",
  type: "contract",
  html: [
    heading("Our payroll service"),
    paragraph(
      "Thank you for asking us to run the payroll of Pennine Joinery Ltd. Each month we will:",
    ),
    bullets(
      "work out pay, tax, National Insurance and pension contributions;",
      "send the FPS to HMRC on or before payday;",
      "give every employee a payslip.",
    ),
    paragraph("Please send us hours, starters and leavers by the 20th of the month."),
    paragraph("Yours sincerely,<br>Grace Hill"),
  ].join(""),
};

/**
 * Belongs to no client, so it is created without a company. "Fee scale.csv" below repeats the two
 * prices, £45.00 and £4.50, so change them together.
 */
const FEE_QUOTE: DocumentInput = {
  title: "Payroll fees for new clients",
  type: "offer",
  html: [
    heading("What we charge"),
    paragraph("These prices are for a monthly payroll and exclude VAT."),
    bullets(
      "£45.00 a month for up to five employees",
      "£4.50 for each further payslip",
      "P45s and P60s are included",
    ),
  ].join(""),
};

/**
 * A function, unlike the other two letters, because the employee's name is known only once the
 * payroll has been read.
 */
const employmentLetter = (name: string): DocumentInput => ({
  title: "Confirmation of employment",
  type: "other",
  html: [
    heading("To whom it may concern"),
    paragraph(`We confirm that ${name} is employed by Pennine Joinery Ltd and is paid monthly.`),
    paragraph("Yours faithfully,<br>Grace Hill, payroll agent"),
  ].join(""),
});

/**
 * Fits only routes that wrap their answer in `data`. The presign route returns its fields at the
 * top level, so `addFile` uses `call` directly. A refused request throws, so there is an id only
 * for something that was created.
 */
async function create(api: Api, path: string, body: object): Promise<string> {
  return (await api.call<Success<{ _id: string }>>("POST", path, body)).data._id;
}

/** Uploads as the desktop does: presign, PUT, confirm. Resolves with the file's id. */
export async function addFile(
  api: Api,
  upload: Omit<UploadRequest, "size">,
  content: string | Uint8Array<ArrayBuffer>,
): Promise<string> {
  // The size is in bytes, not characters, to match what `fetch` sends: it encodes a string as
  // UTF-8, where "£4.50" has five characters but six bytes.
  const { fileId, uploadUrl } = await api.call<{ fileId: string; uploadUrl: string }>(
    "POST",
    "/files/presign-upload",
    { ...upload, size: Buffer.byteLength(content) },
  );
  // A plain `fetch`, because the presigned address is complete and the body is the raw content.
  // The API client would put its own URL in front and send JSON with the bureau's token.
  const put = await fetch(uploadUrl, {
    method: "PUT",
    headers: { "content-type": upload.mime },
    body: content,
  });
  // `fetch` resolves even when the store answers with an error status. Throwing here keeps a
  // failed upload from being confirmed.
  if (!put.ok) throw new Error(`the object store refused ${upload.originalName}: ${put.status}`);
  await api.call("POST", "/files/confirm-upload", { fileId });
  return fileId;
}

/**
 * Shows three kinds of document: a quote that stays in the bureau's folder, a letter shared with
 * the employer, and a letter shared with one employee. Each is created first, because filing and
 * sharing are separate calls that need its id.
 */
async function addDocuments(
  { bureau, companyId: company }: Client,
  employee: { id: string; name: string },
) {
  const folderId = await create(bureau, "/folders", { name: "Standard letters", color: "purple" });
  const quote = await create(bureau, "/documents", FEE_QUOTE);
  await bureau.call("PATCH", `/documents/${quote}/folder`, { folderId });
  const engagement = await create(bureau, "/documents", { ...ENGAGEMENT_LETTER, company });
  await bureau.call("PUT", `/documents/${engagement}/client-visibility`, { employer: true });
  const letter = await create(bureau, "/documents", {
    ...employmentLetter(employee.name),
    company,
    employee: employee.id,
  });
  await bureau.call("PUT", `/documents/${letter}/client-visibility`, { employee: true });
}

/**
 * Creates both folders before any upload, since a file names its folder in the presign request.
 */
async function addFiles({ bureau, companyId }: Client, employeeId: string) {
  const checklists = await create(bureau, "/file-folders", {
    pool: "pool",
    name: "Checklists",
    color: "emerald",
  });
  const timesheets = await create(bureau, "/file-folders", {
    pool: "documents",
    company: companyId,
    name: "Timesheets",
  });
  // The two places a file can go: shared by the whole bureau, or kept under one client. Each entry
  // below spreads one of them and may add a folder or an employee.
  const general = { pool: "pool" } as const;
  const ofClient = { pool: "documents", companyId } as const;
  // `as const` keeps each entry a tuple of name, place and content, so that the loop can
  // destructure it with exact types.
  const files = [
    [
      "Year-end checklist.txt",
      { ...general, folderId: checklists },
      "Final FPS\nP60s by 31 May\nP11D(b) by 6 July\n",
    ],
    [
      "New client checklist.txt",
      { ...general, folderId: checklists },
      "PAYE reference\nAccounts Office reference\nYear-to-date figures\n",
    ],
    ["Fee scale.csv", general, "Service,Price\nMonthly payroll,45.00\nFurther payslip,4.50\n"],
    [
      "Workshop hours.csv",
      { ...ofClient, folderId: timesheets },
      "Payroll ID,Hours\n1003,160\n1004,152\n",
    ],
    ["Holiday policy.txt", ofClient, "Everybody has 28 days a year, bank holidays included.\n"],
    [
      "Right to work check.txt",
      { ...ofClient, employeeId },
      "Passport seen before the first day of work.\n",
    ],
  ] as const;
  for (const [originalName, place, content] of files) {
    // Only these two types occur here: a name that doesn't end in ".csv" is sent as plain text, so
    // another kind of file needs its own case.
    const mime = originalName.endsWith(".csv") ? "text/csv" : "text/plain";
    await addFile(bureau, { ...place, originalName, mime }, content);
  }
}

/** Runs once, so that a restart keeps what people changed or deleted: no screen deletes a library folder. */
export async function addLibrary(client: Client): Promise<void> {
  // Any library folder counts as the sign of an earlier run. `addDocuments` leaves that sign by
  // creating "Standard letters", so it must go on creating a folder.
  const { data: folders } = await client.bureau.call<Success<unknown[]>>("GET", "/folders");
  // The letter and the right to work check are about the employee with this payroll ID. Without
  // that row nothing is added, and a later start tries again.
  const row = (await payrollRows(client)).find(({ payrollId }) => payrollId === "1002");
  if (folders.length > 0 || !row) return;
  const employee = { id: idText(row._id), name: `${row.firstName} ${row.lastName}` };
  await addDocuments(client, employee);
  await addFiles(client, employee.id);
}
