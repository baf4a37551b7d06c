/** Whether a large outbox slows a send down, and how long a large attachment stalls the API. */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { PDFDocument } from "@cantoo/pdf-lib";
import type { Types } from "mongoose";
import { EmailOutbox } from "../src/records/core/emailOutbox.ts";
import type { ApiProcess } from "../test/apiProcess.ts";
import { startTestMail } from "../test/mail.ts";
import { startTestStore, uploadFile } from "../test/objectStore.ts";
import { signedIn } from "../test/people.ts";
import { compared, inMs, median, type Report } from "./report.ts";
import { elapsedMs, withApiProcess } from "./timing.ts";

/**
 * Times two kinds of send through an API process, while the mail server and the object store run
 * here. First a large PDF is shared as an encrypted attachment, and a probe thread keeps asking
 * the API for something else and remembers its longest wait. Then the median of 31 small sends is
 * taken before and after the outbox receives 100,000 old rows. In this order the attachment
 * doesn't meet the filled outbox. The raised limits leave room for the many sends and for the
 * probe's constant requests.
 */
const OLD_ROWS = 100_000;
const SENDS = 31;
const PDF_MB = 20;
const NO_LIMITS = { MAIL_USER_PER_MINUTE: "1000", GENERAL_RATE_MAX: "1000000" };

/** Runs in its own thread: this process also hosts the database, object store and mail server. */
const PROBE = `
  const { parentPort, workerData: url } = require("node:worker_threads");
  let longestMs = 0;
  parentPort.once("message", () => parentPort.postMessage(longestMs));
  const ask = () => fetch(url, { headers: { "user-agent": "Quorvex-Desktop" } }).then((r) => r.text());
  ask().then(async () => {
    parentPort.postMessage("ready");
    for (;;) {
      const startedAt = performance.now();
      await ask();
      longestMs = Math.max(longestMs, performance.now() - startedAt);
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
  });`;

async function post(api: ApiProcess, token: string, path: string, body: object): Promise<unknown> {
  const answer = await api.call("POST", path, { token, body });
  // A refused request can be very quick and would flatter the figures, so it ends the benchmark.
  if (answer.status >= 300) throw new Error(`${path}: ${JSON.stringify(answer.body)}`);
  return answer.body;
}

async function medianMs(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  // One send at a time, so that none waits for another. An odd count has a single middle value,
  // the 16th of 31.
  for (let count = 0; count < SENDS; count += 1) times.push(await elapsedMs(work));
  return median(times);
}

/** The worst case for the daily limit: the same account, kind and transport as the new mails. */
async function fillOutbox(agentId: Types.ObjectId): Promise<void> {
  // The newest row is two days old and each further one a minute older. 100,000 minutes are about
  // 69 days, so the rows reach back about 71 days and none falls within the last day.
  const twoDaysAgoMs = Date.now() - 2 * 86_400_000;
  const rows = Array.from({ length: OLD_ROWS }, (_, index) => ({
    agentId,
    to: [{ email: "client@example.com" }],
    subject: "Payslip",
    kind: "tenant",
    transport: "system",
    status: "sent",
    source: "payrolls.share",
    createdAt: new Date(twoDaysAgoMs - index * 60_000),
  }));
  // Twenty inserts of 5,000 rows each.
  for (let from = 0; from < rows.length; from += 5_000) {
    await EmailOutbox.collection.insertMany(rows.slice(from, from + 5_000));
  }
}

async function benchLargeOutbox(api: ApiProcess, report: Report): Promise<void> {
  const { token, user } = await signedIn("agent");
  const draft = { title: "Note", subject: "Note", body: "<p>Hello</p>" };
  const { data } = (await post(api, token, "/email-templates", draft)) as { data: { _id: string } };
  const send = () => post(api, token, `/emails/template/${data._id}`, {});
  // This has to come before the outbox is filled, and both rounds use the same account and
  // template, so the older rows are the main difference.
  const emptyMs = await medianMs(send);
  await fillOutbox(user._id);
  const fullMs = await medianMs(send);
  report(
    "a send with an empty outbox, and with 100,000 older rows",
    ...compared(emptyMs, fullMs, 2),
  );
}

/** Like a scan: each page carries a megabyte that can't be compressed. */
async function largePdf(): Promise<Buffer> {
  const pdf = await PDFDocument.create();
  for (let page = 0; page < PDF_MB; page += 1) {
    // Random bytes don't shrink, so 20 pages make a file of slightly more than 20 MB. The image is
    // only attached to the page and not drawn.
    const image = pdf.context.register(pdf.context.stream(randomBytes(1024 * 1024)));
    pdf.addPage().node.newXObject("Scan", image);
  }
  return Buffer.from(await pdf.save());
}

async function benchLargeAttachment(api: ApiProcess, report: Report): Promise<void> {
  const { token } = await signedIn("agent");
  const upload = { originalName: "Scan.pdf", mime: "application/pdf", content: await largePdf() };
  const share = {
    fileId: (await uploadFile(api, token, upload))._id,
    to: "client@example.com",
    subject: "Scan",
    body: "<p>Attached.</p>",
    delivery: "attachment",
    protection: { type: "code", code: "OTTER7734X" },
  };
  const probe = new Worker(PROBE, {
    eval: true,
    execArgv: [],
    workerData: `${api.url}/tax-config`,
  });
  try {
    // The probe reports ready after its first answer, so neither the start of the thread nor its
    // first request counts as a wait.
    await once(probe, "message");
    const sharingMs = await elapsedMs(() => post(api, token, "/emails/file-share", share));
    // The message is just a signal, and its text isn't read. The probe answers it once, with its
    // longest wait so far.
    probe.postMessage("report", []);
    const [longestMs] = (await once(probe, "message")) as [number];
    report(`a ${PDF_MB} MB PDF, encrypted and sent`, inMs(sharingMs));
    report("the slowest other request meanwhile", inMs(longestMs));
  } finally {
    // The probe's loop has no end of its own, so the thread must be stopped even when the share
    // fails.
    await probe.terminate();
  }
}

export default async function benchMail(report: Report): Promise<void> {
  const [mail, store] = await Promise.all([startTestMail(), startTestStore()]);
  const measure = async (api: ApiProcess): Promise<void> => {
    await benchLargeAttachment(api, report);
    await benchLargeOutbox(api, report);
  };
  try {
    await withApiProcess(measure, { ...mail.settings, ...store.settings, ...NO_LIMITS });
  } finally {
    await Promise.all([mail.stop(), store.stop()]);
  }
}
