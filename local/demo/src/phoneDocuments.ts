/** What an employee finds in the phone app besides payslips: a shared document, and a second job to confirm. */
import type { Api } from "./api.ts";
import { addCompany, addEmployee, type Client } from "./office.ts";
import { staffOf } from "./staff.ts";

/**
 * Also the key by which addSecondJob sees that the company has already been added.
 */
const SECOND_EMPLOYER = "Aire Valley Kitchens Ltd";

/** One A4 page with one line of plain ASCII text. */
export function onePagePdf(line: string): string {
  // The line stands between the parentheses of a PDF string without escaping, so it must not hold
  // a backslash or an unpaired parenthesis.
  const content = `BT /F1 18 Tf 72 760 Td (${line}) Tj ET`;
  // The order matters: an object's number is its index plus one, and references such as 3 0 R or 5
  // 0 R rely on it.
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>",
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
  ];
  let pdf = "%PDF-1.4\n";
  // Entry 0 is the free entry that a PDF requires, so five objects give a count of 6. The space
  // before each line break keeps every entry at the fixed 20 bytes.
  let xref = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    // The offset is taken before the object is appended. The header has 9 characters, so object 1
    // is listed at 0000000009.
    xref += `${String(pdf.length).padStart(10, "0")} 00000 n \n`;
    pdf += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>`;
  // The table follows the objects directly, so the length of pdf is the offset at which xref
  // starts.
  return `${pdf}${xref}${trailer}\nstartxref\n${pdf.length}\n%%EOF\n`;
}

export async function shareWithEmployee(
  { bureau, companyId }: Client,
  employeeId: string,
  title: string,
): Promise<void> {
  const body = onePagePdf(title);
  const mime = "application/pdf";
  const file = { pool: "documents", originalName: `${title}.pdf`, mime, size: body.length };
  const { fileId, uploadUrl } = await bureau.call<{ fileId: string; uploadUrl: string }>(
    "POST",
    "/files/presign-upload",
    { ...file, companyId, employeeId },
  );
  await fetch(uploadUrl, { method: "PUT", headers: { "content-type": mime }, body });
  await bureau.call("POST", "/files/confirm-upload", { fileId });
  // The file is made visible to the employee only after its upload has been confirmed.
  await bureau.call("PUT", `/files/${fileId}/client-visibility`, { employee: true });
}

/** Tom also starts at another client, under the e-mail address given. Does nothing the second time. */
export async function addSecondJob(bureau: Api, email: string, today: string): Promise<void> {
  const { data } = await bureau.call<{ data: { companyName: string }[] }>(
    "GET",
    "/companies?limit=1000",
  );
  if (data.some(({ companyName }) => companyName === SECOND_EMPLOYER)) return;
  const client = await addCompany(bureau, {
    companyName: SECOND_EMPLOYER,
    payeReference2: "AV100",
  });
  const tom = staffOf(Number(today.slice(0, 4))).find(({ form }) => form["firstName"] === "Tom");
  const job = { jobTitle: "Fitter", fixedSalary: 7_200, dateStarted: today };
  // Later spreads win: Tom keeps his name, birth date and NI number, while the salary of 36,000
  // becomes 7,200 and the start date becomes today.
  await addEmployee(client, { form: { ...tom?.form, ...job, email } });
  await bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
    employeeApp: true,
  });
}
