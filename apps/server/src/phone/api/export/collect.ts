/** The contents of a data export: the account's own records, and what it can read through its active links. */
import { setTimeout as delay } from "node:timers/promises";
import { codeOf, logFor } from "../../../platform/log.ts";
import { isSameId } from "../../../platform/recordId.ts";
import { settings } from "../../../platform/settings.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { ChatMessages } from "../../../records/office/chatMessages.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { chatPermitted } from "../../services/chat/participants.ts";
import { type Account, publicAccount } from "../accounts/accounts.ts";
import {
  type Employment,
  employmentOf,
  formsOf,
  type Publication,
  visibleVersions,
} from "../documents/payslips.ts";
import { addressOf } from "../documents/references.ts";
import { type DocumentAddress, fetchPdf } from "../mainApiCalls.ts";
import type { ZipEntry } from "./zipStore.ts";

const log = logFor("mobile export");
/** The main API's limit on PDFs lasts a minute; at the usual wait these cover five. */
const MAX_WAITS_FOR_A_PDF = 20;

type NamedDocument = DocumentAddress & { name: string };

async function requestsOf({ _id: accountId }: Account) {
  const requests = await ServiceRequests.find({ accountId }).sort({ createdAt: 1 }).lean();
  return requests.map(({ ref, kind, subject = null, status, createdAt, thread }) => ({
    ref,
    kind,
    subject,
    status,
    createdAt,
    thread: thread.map(({ authorKind, text, at }) => ({ from: authorKind, text, at })),
  }));
}

async function chatsOf({ kind, companyId, employeeId, accountId }: MobileLink) {
  const own =
    kind === "employee"
      ? ({ kind: "client_employee", employeeId } as const)
      : ({ kind: "client_employer" } as const);
  const conversations = await ChatConversations.find({ ...own, companyId })
    .sort({ _id: 1 })
    .lean();
  return Promise.all(
    conversations.map(async (conversation) => {
      const stored = await ChatMessages.find({ conversationId: conversation._id })
        .sort({ seq: 1 })
        .lean();
      const messages = stored.map(
        ({ seq, senderKind = "agent", senderId, text, deletedAt, createdAt }) => ({
          seq,
          from: senderKind,
          mine: isSameId(senderId, accountId),
          text: deletedAt ? "" : text,
          at: createdAt,
        }),
      );
      return {
        id: conversation._id,
        kind: conversation.kind,
        archived: Boolean(conversation.archivedAt),
        messages,
      };
    }),
  );
}

function payslipDocument(publication: Publication): NamedDocument {
  const { _id, period, version } = publication;
  // A slash would make a folder in the archive.
  const name = `payslip-${period?.taxYear ?? ""}-${period?.label || String(_id)}`
    .replaceAll(/\s/gu, "")
    .replaceAll(/[/\\]/gu, "-");
  return { ...addressOf("payslip", _id, publication), version, name };
}

async function taxForms(employment: Employment): Promise<NamedDocument[]> {
  try {
    const p60s = await P60Documents.find(formsOf(employment))
      .select("taxYear")
      .sort({ taxYear: 1 })
      .lean();
    const p45 = await P45Documents.exists(formsOf(employment));
    const forms = p60s.map(({ _id, taxYear }) =>
      Object.assign(addressOf("p60", _id, employment), { name: `p60-${taxYear}` }),
    );
    return p45 ? [...forms, { ...addressOf("p45", p45._id, employment), name: "p45" }] : forms;
  } catch (error) {
    log.error("tax-doc list failed:", error);
    return [];
  }
}

/** Waits out the main API's rate limit, which a long history reaches. Any other failure leaves the PDF out. */
async function pdfOf(document: DocumentAddress): Promise<Buffer | null> {
  for (let waits = 0; waits < MAX_WAITS_FOR_A_PDF; waits += 1) {
    const result = await fetchPdf(document).catch(codeOf);
    if (Buffer.isBuffer(result) && result.length > 0) return result;
    if (result !== 429) {
      log.warn(`pdf fetch skipped: ${document.kind} ${Buffer.isBuffer(result) ? "empty" : result}`);
      return null;
    }
    await delay(settings().MOBILE_EXPORT_RETRY_MS);
  }
  throw new Error("the main API kept refusing PDFs with 429");
}

/** One at a time, so that an export doesn't take all of the main API's printing. */
async function collectPdfEntries(documents: readonly NamedDocument[]): Promise<ZipEntry[]> {
  const taken = new Set<string>();
  const entries: ZipEntry[] = [];
  for (const document of documents) {
    const name = taken.has(document.name)
      ? `${document.kind}-${document.resourceId}`
      : document.name;
    taken.add(name);
    const data = await pdfOf(document);
    if (data) entries.push({ name: `documents/${name}.pdf`, data });
  }
  return entries;
}

function readme({ _id }: Account, files: readonly ZipEntry[]): ZipEntry {
  const lines = [
    "Quorvex — your data export",
    `Generated: ${new Date().toISOString()}`,
    `Account: ${String(_id)}`,
    "",
    files.map(({ name }) => name).join(", "),
    "Payslip / P60 / P45 PDFs are added as separate files.",
  ];
  return { name: "README.txt", data: Buffer.from(`${lines.join("\n")}\n`) };
}

export async function collect(account: Account): Promise<ZipEntry[]> {
  const links = await MobileLinks.find({ accountId: account._id }).sort({ _id: 1 }).lean();
  const active = links.filter(({ status }) => status === "active");
  const employments = active.filter(({ kind }) => kind === "employee").map(employmentOf);
  const payslips = (
    await Promise.all(employments.map((employment) => visibleVersions(employment).sort({ _id: 1 })))
  ).flat();
  const parts = {
    account: await publicAccount(account),
    links: links.map(
      ({ _id, kind, role = null, companyId, employeeId = null, status, linkedAt = null }) => ({
        id: _id,
        kind,
        role,
        companyId,
        employeeId,
        status,
        linkedAt,
      }),
    ),
    requests: await requestsOf(account),
    chats: (await Promise.all(active.filter(chatPermitted).map(chatsOf))).flat(),
    documents: payslips.map(({ _id, companyId, employeeId, period, version, publishedAt }) => ({
      kind: "payslip",
      id: _id,
      resourceId: _id,
      companyId,
      employeeId,
      period,
      version,
      publishedAt,
    })),
  };
  const files = Object.entries(parts).map(([name, part]) => ({
    name: `${name}.json`,
    data: Buffer.from(JSON.stringify(part, null, 2)),
  }));
  const forms = (await Promise.all(employments.map(taxForms))).flat();
  return [
    readme(account, files),
    ...files,
    ...(await collectPdfEntries([...payslips.map(payslipDocument), ...forms])),
  ];
}
