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

export function buildSnapshotItems(payrolls: readonly Payroll[], company: Company): SnapshotItem[] {
  return payrolls.flatMap((payroll) => {
    if (!payroll._id) return [];
    try {
      return {
        payrollId: idText(payroll._id),
        html: generatePayslipHtmlString({ payroll, company }),
      };
    } catch {
      return [];
    }
  });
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
  const parts = inParts(buildSnapshotItems(payrolls, company));
  const send = (items: SnapshotItem[]) => payrollAPI.setBatchPayslipHtml(companyId, batchId, items);
  try {
    await Promise.all(parts.map((items) => send(items).catch(() => send(items))));
    return parts.length > 0;
  } catch (error) {
    console.warn("[payslipSnapshots] send failed:", error instanceof Error ? error.message : error);
    return false;
  }
}
