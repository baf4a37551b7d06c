/** Packs a data export: the account's own records, and what it can read through its active links. */
import { setTimeout as delay } from "node:timers/promises";
import type { Types } from "mongoose";
import { codeOf, logFor } from "../../../platform/log.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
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
import { jsonPieces } from "./jsonPieces.ts";
import type { ZipFile } from "./zipFile.ts";

const log = logFor("mobile export");
/** The main API's limit on PDFs lasts a minute; at the usual wait these cover five. */
const MAX_WAITS_FOR_A_PDF = 20;

/** By default, the database sends up to 16 MB. */
const AT_ONCE = { batchSize: 100 };

/**
 * The name has no folder and no ending. `addPdfs` adds both, and replaces a name that is already
 * taken.
 */
type NamedDocument = DocumentAddress & { name: string };

/**
 * A generator over a cursor, so requests are read in batches while the archive is written and
 * never all held in memory.
 */
async function* requestsOf({ _id: accountId }: Account) {
  const requests = ServiceRequests.find({ accountId })
    .sort({ createdAt: 1 })
    .lean()
    .cursor(AT_ONCE);
  // A missing subject becomes null, because JSON would leave out an undefined key.
  for await (const { ref, kind, subject = null, status, createdAt, thread } of requests) {
    // Copied field by field, so whatever else a thread entry holds stays out of the export.
    const messages = thread.map(({ authorKind, text, at }) => ({ from: authorKind, text, at }));
    yield { ref, kind, subject, status, createdAt, thread: messages };
  }
}

async function* messagesOf(conversationId: Types.ObjectId, { accountId }: MobileLink) {
  const messages = ChatMessages.find({ conversationId }).sort({ seq: 1 }).lean().cursor(AT_ONCE);
  // A message stored without a sender kind counts as the agent's.
  for await (const {
    seq,
    senderKind = "agent",
    senderId,
    text,
    deletedAt,
    createdAt,
  } of messages) {
    // A deleted message keeps its place and number with an empty text, so the numbering shows no
    // gap and the deleted words don't get out.
    yield {
      seq,
      from: senderKind,
      mine: isSameId(senderId, accountId),
      text: deletedAt ? "" : text,
      at: createdAt,
    };
  }
}

async function* chatsOf(links: readonly MobileLink[]) {
  for (const link of links) {
    const { kind, companyId, employeeId } = link;
    // An employee's link is narrowed to that one employee. Without the id it would match the chats
    // of all employees of the company.
    const own =
      kind === "employee"
        ? ({ kind: "client_employee", employeeId } as const)
        : ({ kind: "client_employer" } as const);
    const conversations = await ChatConversations.find({ ...own, companyId })
      .sort({ _id: 1 })
      .lean();
    for (const conversation of conversations) {
      // `messages` is a generator that hasn't started: its query runs when the writer reaches this
      // chat. Chats are therefore read one after the other, however many there are.
      yield {
        id: conversation._id,
        kind: conversation.kind,
        archived: Boolean(conversation.archivedAt),
        messages: messagesOf(conversation._id, link),
      };
    }
  }
}

function payslipDocument(publication: Publication): NamedDocument {
  // Tax year "26-27" and label "Month 1" give "payslip-26-27-Month1", and a label "5/4" ends as
  // "5-4". Without a label the id takes its place.
  const { _id, period, version } = publication;
  // A slash would make a folder in the archive.
  const name = `payslip-${period?.taxYear ?? ""}-${period?.label || String(_id)}`
    .replaceAll(/\s/gu, "")
    .replaceAll(/[/\\]/gu, "-");
  return { ...addressOf("payslip", _id, publication), version, name };
}

async function taxForms(employment: Employment): Promise<NamedDocument[]> {
  try {
    // A failure of either query is logged and leaves out the forms of this employment; the rest of
    // the export goes on.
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
    // A failure is turned into its code, so the result is either the PDF or a code to look at, and
    // nothing is thrown inside the loop.
    const result = await fetchPdf(document).catch(codeOf);
    // An empty answer isn't a document. It falls through to the warning and is left out, without
    // another try.
    if (Buffer.isBuffer(result) && result.length > 0) return result;
    if (result !== 429) {
      log.warn(`pdf fetch skipped: ${document.kind} ${Buffer.isBuffer(result) ? "empty" : result}`);
      return null;
    }
    await delay(settings().MOBILE_EXPORT_RETRY_MS);
  }
  // Thrown, not returned as null: after this long a wait the limit would hit the next documents
  // too, and the export should fail as a whole instead of arriving without its PDFs.
  throw new Error("the main API kept refusing PDFs with 429");
}

/** One at a time, so that an export doesn't take all of the main API's printing. */
async function addPdfs(zip: ZipFile, documents: readonly NamedDocument[]): Promise<void> {
  const taken = new Set<string>();
  for (const document of documents) {
    // Somebody with two jobs can have two P60s for one year. The first is "p60-" with the year,
    // the second gets its kind and id, so neither entry hides the other.
    const name = taken.has(document.name)
      ? `${document.kind}-${document.resourceId}`
      : document.name;
    // Noted before the fetch, so a name stays taken even if its PDF is then left out.
    taken.add(name);
    const pdf = await pdfOf(document);
    if (pdf) await zip.add(`documents/${name}.pdf`, [pdf]);
  }
}

function readme({ _id }: Account, fileNames: readonly string[]): string {
  const lines = [
    "Quorvex — your data export",
    `Generated: ${new Date().toISOString()}`,
    `Account: ${String(_id)}`,
    "",
    fileNames.join(", "),
    "Payslip / P60 / P45 PDFs are added as separate files.",
  ];
  return `${lines.join("\n")}\n`;
}

export async function addDataOf(account: Account, zip: ZipFile): Promise<void> {
  // Ended links are listed in links.json, but payslips, chats and tax forms come from the active
  // ones alone.
  const links = await MobileLinks.find({ accountId: account._id }).sort({ _id: 1 }).lean();
  const active = links.filter(({ status }) => status === "active");
  const employments = active.filter(({ kind }) => kind === "employee").map(employmentOf);
  const payslips = (
    await Promise.all(employments.map((employment) => visibleVersions(employment).sort({ _id: 1 })))
  ).flat();
  // Requests and chats are generators here, and nothing of them is read until `jsonPieces` walks
  // through them. The names have to be known first, as the README lists them.
  const files = {
    "account.json": await publicAccount(account),
    "links.json": links.map(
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
    "requests.json": requestsOf(account),
    "chats.json": chatsOf(active.filter(chatPermitted)),
    "documents.json": payslips.map(
      ({ _id, companyId, employeeId, period, version, publishedAt }) => ({
        kind: "payslip",
        id: _id,
        resourceId: _id,
        companyId,
        employeeId,
        period,
        version,
        publishedAt,
      }),
    ),
  };
  await zip.add("README.txt", [readme(account, Object.keys(files))]);
  // One file at a time: each is written to its end before the next one starts reading.
  for (const [name, content] of Object.entries(files)) await zip.add(name, jsonPieces(content));
  const forms = (await Promise.all(employments.map(taxForms))).flat();
  // documents.json lists the payslips from the database, so a payslip whose PDF was skipped here
  // still appears there.
  await addPdfs(zip, [...payslips.map(payslipDocument), ...forms]);
}
