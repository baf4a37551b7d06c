/** The server keeps each payroll's payslip HTML for links, PDFs and the phone app. */
import type { RecordId } from "@quorvex/contracts/employee";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import type { PayslipPayroll, PayslipSource } from "@quorvex/rules/payslip/payslipSource";
import { idText } from "@quorvex/rules/rti/fieldText";
import { payrollAPI } from "../../shared/api/services/payroll.ts";

type Payroll = PayslipPayroll & { _id?: RecordId };
type Company = PayslipSource["company"];

interface SnapshotItem {
  payrollId: string;
  html: string;
}

/** A request may have 16 MB and 1,000 items. A character takes up to three bytes. */
const MAX_PART_CHARACTERS = 4_000_000;
const MAX_PART_ITEMS = 1000;

/** Payslips drawn before the page may paint and react again. */
const DRAWN_AT_ONCE = 10;

/** Lets the page handle input and paint. Unlike a timer, a message isn't delayed while the window is hidden. */
function nextTask(): Promise<unknown> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.addEventListener("message", resolve, { once: true });
    port1.start();
    port2.postMessage(null);
  }).finally(() => port1.close());
}

function snapshotItem(payroll: Payroll, company: Company): SnapshotItem[] {
  if (!payroll._id) return [];
  try {
    const html = generatePayslipHtmlString({ payroll, company });
    return [{ payrollId: idText(payroll._id), html }];
  } catch {
    return [];
  }
}

async function drawSnapshots(
  payrolls: readonly Payroll[],
  company: Company,
): Promise<SnapshotItem[]> {
  const items: SnapshotItem[] = [];
  for (const [index, payroll] of payrolls.entries()) {
    if (index > 0 && index % DRAWN_AT_ONCE === 0) await nextTask();
    items.push(...snapshotItem(payroll, company));
  }
  return items;
}

export function inParts(items: readonly SnapshotItem[]): SnapshotItem[][] {
  const parts: SnapshotItem[][] = [];
  let size = 0;
  for (const item of items) {
    const part = parts.at(-1);
    size += item.html.length;
    if (part && part.length < MAX_PART_ITEMS && size <= MAX_PART_CHARACTERS) {
      part.push(item);
    } else {
      parts.push([item]);
      size = item.html.length;
    }
  }
  return parts;
}

/** True if the server took every snapshot. Never throws. Each part is tried twice: the write is idempotent. */
export async function sendBatchSnapshots(
  companyId: string,
  batchId: string,
  payrolls: readonly Payroll[],
  company: Company,
): Promise<boolean> {
  const post = (items: SnapshotItem[]) => payrollAPI.setBatchPayslipHtml(companyId, batchId, items);
  const send = async (items: SnapshotItem[]): Promise<boolean> => {
    try {
      await post(items).catch(() => post(items));
      return true;
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      console.warn("[payslipSnapshots] send failed:", reason);
      return false;
    }
  };
  const sent: Promise<boolean>[] = [];
  for (const part of inParts(await drawSnapshots(payrolls, company))) {
    sent.push(send(part));
    // Writing a part's request takes a while too.
    await nextTask();
  }
  return sent.length > 0 && (await Promise.all(sent)).every(Boolean);
}

/** These report to HMRC, but pay nobody. */
function isPayment({ payment }: PayslipPayroll): boolean {
  return payment?.leaverOnly !== true && !payment?.ytdCorrection;
}

const PAYSLIPS_READ_AT_ONCE = 200;

/**
 * Draws a stored run's payslips again and sends them: a name or an NI number may have been corrected since. `key` is the run's
 * `batchId`. Never throws.
 */
export async function renewSnapshots(
  companyId: string,
  { id, key }: { id: string; key: string },
): Promise<void> {
  try {
    for (let page = 1, isLast = false; !isLast; page += 1) {
      const query = { run: key, page, limit: PAYSLIPS_READ_AT_ONCE };
      const { data, pagination } = await payrollAPI.getByCompany(companyId, query);
      // Without the person's record, the stored payslip says more.
      const payrolls = data.payrolls.flatMap(({ employee, payrolls: own }) =>
        employee
          ? own.filter(isPayment).map((payroll) => ({ ...payroll, _employee: employee }))
          : [],
      );
      if (payrolls.length > 0) await sendBatchSnapshots(companyId, id, payrolls, data.company);
      isLast = !pagination.hasNext;
    }
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    console.warn("[payslipSnapshots] not renewed:", reason);
  }
}
